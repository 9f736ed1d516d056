import type { PagePhone, Prompt } from './phone'

const languages = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP', 'ko-KR', 'ru-RU']

export const text: PagePhone['text'] = (...texts) =>
  texts[languages.indexOf(document.documentElement.lang)] ?? texts[0]

// Deliberately unlike the app's own dialogs: this one belongs to the phone.
const markup = `
  <style>
    dialog { box-sizing: border-box; width: min(280px, 86vw); padding: 0; border: 0; border-radius: 14px;
      background: #2c2c30; color: #fff; font: 16px/1.4 system-ui, sans-serif; text-align: center; outline: 0 }
    dialog::backdrop { background: #0008 }
    p { margin: 18px 16px 6px; color: #ffd479; font-size: 12px }
    h1 { margin: 0 16px 18px; font-size: 17px; font-weight: 600; white-space: pre-line; overflow-wrap: anywhere }
    button { display: block; width: 100%; padding: 12px; border: 0; border-top: 1px solid #fff2;
      background: none; color: #7db8ff; font: inherit; outline-offset: -4px }
  </style>
  <dialog aria-labelledby="note title" tabindex="-1">
    <p id="note"></p>
    <h1 id="title"></h1>
    <form method="dialog"></form>
  </dialog>`

export function showPrompt<Choice extends string>({ title, choices }: Prompt<Choice>) {
  const container = document.body.appendChild(document.createElement('div'))
  const root = container.attachShadow({ mode: 'open' })
  root.innerHTML = markup
  root.querySelector('p')!.textContent = text(
    '模拟手机 · 并非真实操作',
    '模擬手機 · 並非真實操作',
    'Simulated phone · nothing real happens',
    'スマホのシミュレーション · 実際の操作ではありません',
    '시뮬레이션 휴대폰 · 실제 동작이 아닙니다',
    'Это имитация телефона',
  )
  root.querySelector('h1')!.textContent = title
  const cancel = text('取消', '取消', 'Cancel', 'キャンセル', '취소', 'Отмена')
  for (const [value, textContent] of Object.entries({ ...choices, cancel }))
    root
      .querySelector('form')!
      .append(Object.assign(document.createElement('button'), { value, textContent }))

  const dialog = root.querySelector('dialog')!
  dialog.onkeydown = event => event.stopPropagation() // Escape must not also close a dialog of the app
  dialog.showModal()
  dialog.focus()
  return new Promise<Choice | 'cancel'>(resolve => {
    dialog.onclose = () => {
      container.remove()
      resolve((dialog.returnValue as Choice) || 'cancel')
    }
  })
}
