import type { Agent } from '../agents'
import { readGesture } from './gestures'
import en from './phrases/en-US.json'
import ja from './phrases/ja-JP.json'
import ko from './phrases/ko-KR.json'
import ru from './phrases/ru-RU.json'
import zhCN from './phrases/zh-CN.json'
import zhTW from './phrases/zh-TW.json'

type Topic = keyof typeof zhCN.any
type Phrases = Record<string, Partial<Record<Topic, string[]>>>
const languages = { en, ja, ko, ru, zhCN, zhTW } satisfies Record<string, Phrases>

const despair =
  /自杀|自殺|想死(?!了?[你我他她])|不想活|活不下去|自残|自殘|伤害自己|傷害自己|kill myself|suicid|want to die|hurt myself|死にたい|消えたい|자살|죽고 싶|не хочу жить|покончить с собой|хочу умереть/i
export const isDespair = (text: string): boolean => despair.test(text)

/** Keywords in all languages; the first matching topic wins. */
const topics: [Topic, RegExp][] = [
  ['heavy', despair],
  ['night', /晚安|睡觉|睡覺|睡了|困了|good ?night|sleepy|おやすみ|眠い|잘 ?자|졸려|спокойной ночи|спать/i],
  ['thanks', /谢谢|謝謝|多谢|thank|ありがと|고마워|감사|спасибо/i],
  ['love', /喜欢你|喜歡你|爱你|愛你|想你|love you|miss you|大好き|会いたい|사랑해|보고 ?싶|люблю|скучаю/i],
  ['tired', /累|疲惫|疲憊|没力气|tired|exhausted|疲れ|しんどい|피곤|지쳤|устал/i],
  [
    'sad',
    /难过|難過|伤心|傷心|哭|委屈|孤单|孤單|生气|生氣|sad|cry|lonely|upset|悲しい|つらい|泣|寂しい|슬퍼|울었|외로|грустно|плач|одиноко|обидно/i,
  ],
  [
    'happy',
    /开心|開心|高兴|高興|太好了|成功|表扬|表揚|哈哈|happy|great news|yay|嬉しい|うれしい|やった|褒め|칭찬|기뻐|행복|신난|рад|счастлив|ура/i,
  ],
  [
    'food',
    /吃|饭|飯|奶茶|咖啡|蛋糕|\beat|\bate\b|dinner|lunch|breakfast|coffee|ごはん|食べ|먹|밥|커피|ужин|обед|вкусн|кофе/i,
  ],
  [
    'weather',
    /下雨|下雪|好冷|好热|好熱|天气|天氣|rain|snow|cold|weather|雨|雪|寒い|비가|눈이|추워|дожд|снег|холодно/i,
  ],
  [
    'work',
    /工作|上班|加班|考试|考試|作业|作業|学习|學習|work|exam|study|homework|boss|仕事|勉強|試験|회사|공부|시험|работ|экзамен|учёб/i,
  ],
  [
    'who',
    /你是谁|你是誰|在干嘛|在幹嘛|在做什么|在做什麼|who are you|what are you doing|何してる|誰|뭐 ?해|누구|кто ты|что делаешь/i,
  ],
  [
    'hello',
    /^(你好|早|嗨|哈喽|在吗|在嗎|我回来|我回來|hi\b|hello|hey|good morning|こんにち|おはよ|ただいま|안녕|나 왔어|привет|здравствуй|доброе утро)/i,
  ],
  ['question', /[?？]|吗$|嗎$|呢$/],
]

/** Characters that occur only in Traditional Chinese. */
const traditional = /[這個們說時來對會為後過還沒麼嗎讓裡點開關學習覺見聽話難歡]/

export type Language = keyof typeof languages

/** A text without words, such as an emoji, counts as one in the language of the app. */
export function languageOf(text: string, locale = 'zh-CN'): Language {
  if (/[\p{sc=Hiragana}\p{sc=Katakana}]/u.test(text)) return 'ja'
  if (/\p{sc=Hangul}/u.test(text)) return 'ko'
  if (/\p{sc=Cyrillic}/u.test(text)) return 'ru'
  if (/\p{sc=Han}/u.test(text)) return traditional.test(text) ? 'zhTW' : 'zhCN'
  if (/[a-z]{2}/i.test(text)) return 'en'
  return (locale.startsWith('zh') ? locale.replace('-', '') : locale.slice(0, 2)) as Language
}

/** The longest clause of a text, short enough to be repeated. */
function gist(text: string): string {
  const clauses = text.split(/[\n，。！？、,.!?;；…]+/).map(clause => clause.trim())
  const longest = clauses.reduce((best, next) => (next.length > best.length ? next : best))
  const [unit, most] = longest.includes(' ') ? [' ', 8] : ['', 18]
  const words = longest.split(unit)
  return words.length > most ? words.slice(0, most).join(unit) + '…' : longest
}

/**
 * The doll's reply as sentences, in the text's language and the doll's character.
 * `said` records the phrases used, so that the least recently used one is chosen. `givenTopics` replace the text's topic.
 */
export function answer(
  agent: Agent,
  text: string,
  said: string[],
  locale?: string,
  givenTopics?: readonly Topic[],
): string[] {
  const gesture = readGesture(text)
  // A gift's summary is in brackets; the text after it is in the user's language.
  const body = gesture
    ? text.slice(text.lastIndexOf(']'))
    : text.replace(/^(「(引用|인용)|«Цитата:|Re:).*\n/, '')
  const phrases: Phrases = languages[languageOf(body, locale)]
  const own = phrases[agent.agentId] ?? phrases[agent.oriId ?? ''] ?? {}
  const heard = gesture?.topic ?? topics.find(([, words]) => words.test(body))?.[0] ?? 'echo'
  const fitting = (givenTopics ?? [heard]).flatMap(topic => {
    const known = own[topic] ?? []
    return known.length > 1 ? known : [...known, ...phrases.any[topic]!]
  })
  const phrase = fitting.reduce((best, next) =>
    said.lastIndexOf(next) < said.lastIndexOf(best) ? next : best,
  )
  said.push(phrase)
  return sentencesOf(phrase.replaceAll('{text}', gist(gesture?.words ?? body)))
}

export const sentencesOf = (text: string): string[] =>
  text.match(/.+?([。！？!?]+[」』”"»]*|\.[”"»]*(?=\s|$)|$)\s*/gs) ?? []
