import type { QuizAnswers, QuizGroup } from '../../src/api/modules/personaQuiz'

export const sampleQuestions = (): QuizGroup[] => [
  {
    code: 'who',
    title: 'TA 是谁',
    subtitle: '先从第一眼的印象说起',
    questions: [
      {
        code: 'age',
        title: '年纪',
        inputType: 'single',
        options: ['孩童', '少年', '青年', '活了很久'],
        required: 1,
        allowCustom: 1,
        maxLength: 20,
      },
      { code: 'role', title: '身份', hint: '比如：旧书店的店主', inputType: 'text', maxLength: 30 },
      { code: 'past', title: '来到你身边之前的故事', inputType: 'textarea', maxLength: 200 },
    ],
  },
  {
    code: 'temper',
    title: 'TA 的性子',
    subtitle: '小脾气也算',
    questions: [
      {
        code: 'traits',
        title: '性格',
        hint: '可以多选',
        inputType: 'multi',
        options: ['温柔', '傲娇', '安静', '爱笑', '毒舌', '黏人', '认真'],
        required: 1,
        allowCustom: 1,
        maxLength: 30,
      },
      {
        code: 'speech',
        title: '说话的方式',
        inputType: 'single',
        options: ['轻声细语', '干脆利落', '慢条斯理', '叽叽喳喳'],
      },
      { code: 'motto', title: '口头禅', inputType: 'text', maxLength: 30 },
    ],
  },
  {
    code: 'bond',
    title: '你们之间',
    questions: [
      {
        code: 'relation',
        title: '你们的关系',
        inputType: 'single',
        options: ['家人', '朋友', '恋人', '守护者'],
        allowCustom: 1,
        maxLength: 20,
      },
      {
        code: 'memory',
        title: '一直记得的事',
        hint: '一个约定，或第一次见面的那天',
        inputType: 'textarea',
        maxLength: 200,
      },
    ],
  },
]

const closing = '说话自然简短，记得对方说过的小事，始终保持这个样子。'

/** There is no language model here: a persona is the answers, written out. */
export function personaFromAnswers(name: string, groups: QuizGroup[], answers: QuizAnswers): string {
  const lines = groups
    .flatMap(({ questions }) => questions)
    .flatMap(({ code, title }) => {
      const said = [...(answers[code]?.values ?? []), answers[code]?.custom].filter(Boolean)
      return said.length ? `${title}：${said.join('、')}。` : []
    })
  return [`你叫${name}。`, ...lines, closing].join('\n')
}

export const personaFromWish = (wish: string) =>
  `你是一只有自己脾气的娃娃。主人心里的你是这样的：\n${wish}\n${closing}`

const syllables: Record<string, string> = {
  ...{ 你: 'ni', 好: 'hao', 小: 'xiao', 月: 'yue', 见: 'jian', 夜: 'ye', 行: 'xing', 灯: 'deng' },
  ...{ 松: 'song', 烟: 'yan', 绯: 'fei', 糖: 'tang', 娃: 'wa', 早: 'zao', 安: 'an' },
}

/** Knows only a few characters. Too few syllables are repeated; empty when it can read none. */
export function spellWakeWord(text: string): string {
  const words = (text.toLowerCase().match(/[a-z]+|\p{Script=Han}/gu) ?? []).flatMap(word =>
    /[a-z]/.test(word) ? word : (syllables[word] ?? []),
  )
  if (words.length === 1) words.push(words[0], 'ni', 'hao')
  else if (words.length < 4) words.push(...words)
  return words.join(' ')
}
