import type { QuizAnswers, QuizGroup, QuizQuestion } from '../../src/api/modules/personaQuiz'
import { lineFor, type Line, type Reader, type Stored } from '../language'

type Question = Stored<QuizQuestion, 'title' | 'hint' | 'options'>
type Group = Stored<Omit<QuizGroup, 'questions'>, 'title' | 'subtitle'> & { questions: Question[] }

export const sampleQuestions = (): Group[] => [
  {
    code: 'who',
    title: { zh: 'TA 是谁', en: 'Who they are' },
    subtitle: { zh: '先从第一眼的印象说起', en: 'Start with the first impression' },
    questions: [
      {
        code: 'age',
        title: { zh: '年纪', en: 'Age' },
        inputType: 'single',
        options: [
          { zh: '孩童', en: 'Child' },
          { zh: '少年', en: 'Teenager' },
          { zh: '青年', en: 'Young adult' },
          { zh: '活了很久', en: 'Older than they look' },
        ],
        required: 1,
        allowCustom: 1,
        maxLength: 20,
      },
      {
        code: 'role',
        title: { zh: '身份', en: 'Role' },
        hint: { zh: '比如：旧书店的店主', en: 'Such as: keeper of an old bookshop' },
        inputType: 'text',
        maxLength: 30,
      },
      {
        code: 'past',
        title: { zh: '来到你身边之前的故事', en: 'Their story before they came to you' },
        inputType: 'textarea',
        maxLength: 200,
      },
    ],
  },
  {
    code: 'temper',
    title: { zh: 'TA 的性子', en: 'Their temper' },
    subtitle: { zh: '小脾气也算', en: 'Little moods count too' },
    questions: [
      {
        code: 'traits',
        title: { zh: '性格', en: 'Character' },
        hint: { zh: '可以多选', en: 'Choose as many as you like' },
        inputType: 'multi',
        options: [
          { zh: '温柔', en: 'Gentle' },
          { zh: '傲娇', en: 'Proud' },
          { zh: '安静', en: 'Quiet' },
          { zh: '爱笑', en: 'Cheerful' },
          { zh: '毒舌', en: 'Sharp-tongued' },
          { zh: '黏人', en: 'Clingy' },
          { zh: '认真', en: 'Earnest' },
        ],
        required: 1,
        allowCustom: 1,
        maxLength: 30,
      },
      {
        code: 'speech',
        title: { zh: '说话的方式', en: 'Way of speaking' },
        inputType: 'single',
        options: [
          { zh: '轻声细语', en: 'Softly' },
          { zh: '干脆利落', en: 'To the point' },
          { zh: '慢条斯理', en: 'Unhurried' },
          { zh: '叽叽喳喳', en: 'Chatty' },
        ],
      },
      { code: 'motto', title: { zh: '口头禅', en: 'Pet phrase' }, inputType: 'text', maxLength: 30 },
    ],
  },
  {
    code: 'bond',
    title: { zh: '你们之间', en: 'You two' },
    questions: [
      {
        code: 'relation',
        title: { zh: '你们的关系', en: 'What you are to each other' },
        inputType: 'single',
        options: [
          { zh: '家人', en: 'Family' },
          { zh: '朋友', en: 'Friends' },
          { zh: '恋人', en: 'Lovers' },
          { zh: '守护者', en: 'Guardian' },
        ],
        allowCustom: 1,
        maxLength: 20,
      },
      {
        code: 'memory',
        title: { zh: '一直记得的事', en: 'Something they always remember' },
        hint: { zh: '一个约定，或第一次见面的那天', en: 'A promise, or the day you met' },
        inputType: 'textarea',
        maxLength: 200,
      },
    ],
  },
]

const closing: Line = {
  zh: '说话自然简短，记得对方说过的小事，始终保持这个样子。',
  en: 'You speak briefly and naturally, remember the little things, and always stay this way.',
}

/** There is no language model here: a persona is the answers, written out. */
export function personaFromAnswers(reader: Reader, name: string, groups: Group[], answers: QuizAnswers) {
  const lines = groups
    .flatMap(({ questions }) => questions)
    .flatMap(({ code, title }): Line[] => {
      const said = [...(answers[code]?.values ?? []), answers[code]?.custom].filter(Boolean)
      const topic = lineFor(reader, title)
      return said.length
        ? [{ zh: `${topic}：${said.join('、')}。`, en: `${topic}: ${said.join(', ')}.` }]
        : []
    })
  return [{ zh: `你叫${name}。`, en: `Your name is ${name}.` }, ...lines, closing]
    .map(line => lineFor(reader, line))
    .join('\n')
}

/** A chosen option is stored as its text, and sent in the reader's language. */
export function withOptions(groups: Group[], answers: QuizAnswers) {
  const options = groups.flatMap(({ questions }) => questions).flatMap(({ options }) => options ?? [])
  const optionFor = (value: string) => options.find(option => Object.values(option).includes(value)) ?? value
  return Object.fromEntries(
    Object.entries(answers).map(([code, answer]) => [
      code,
      answer && { ...answer, values: answer.values.map(optionFor) },
    ]),
  )
}

export const personaFromWish = (wish: string): Line => ({
  zh: `你是一只有自己脾气的娃娃。主人心里的你是这样的：\n${wish}\n${closing.zh}`,
  en: `You are a doll with a mind of your own. This is how your owner sees you:\n${wish}\n${closing.en}`,
})

const syllables: Record<string, string> = {
  你: 'ni',
  好: 'hao',
  小: 'xiao',
  月: 'yue',
  见: 'jian',
  夜: 'ye',
  行: 'xing',
  灯: 'deng',
  松: 'song',
  烟: 'yan',
  绯: 'fei',
  糖: 'tang',
  娃: 'wa',
  早: 'zao',
  安: 'an',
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
