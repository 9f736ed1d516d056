const threshold = 0.72

const normalizeReplyText = (text: string) =>
  text
    .toLowerCase()
    .replace(/[，。！？、,.!?~～\s"'“”‘’（）()【】[\]{}]/g, '')
    .replace(/哈{3,}/g, '哈哈')
    .replace(/嗯{2,}/g, '嗯')

const bigramsOf = (text: string) =>
  new Set(Array.from({ length: Math.max(1, text.length - 1) }, (_, index) => text.slice(index, index + 2)))

/** From 0 to 1. */
function textSimilarity(first: string, second: string): number {
  const [short, long] = [first, second].map(normalizeReplyText).sort((a, b) => a.length - b.length)
  if (!short) return 0
  if (short.length >= 6 && long.includes(short)) return short.length / long.length
  const [a, b] = [short, long].map(bigramsOf)
  return [...a].filter(bigram => b.has(bigram)).length / Math.min(a.size, b.size)
}

/** Drops the replies that nearly repeat one of the last eight texts, or an earlier one of these replies. */
export function diversifyReplies<Reply extends { text: string }>(
  replies: Reply[],
  earlier: string[],
): Reply[] {
  const references = earlier.filter(Boolean).slice(-8)
  return replies.filter(({ text }) => {
    if (references.some(reference => textSimilarity(text, reference) >= threshold)) return false
    references.push(text)
    return true
  })
}
