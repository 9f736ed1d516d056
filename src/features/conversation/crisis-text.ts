import { userStore } from '@/store/user'

const phrases = `
自杀 自尽 自缢 自残 自伤 自虐 轻生 厌世 想死 不想活 活不下去 活着没意思 活着没意义 结束生命 结束自己 了结自己
一了百了 割腕 跳楼 跳河 上吊 寻死 去死 死了算了 消失算了
自殺 自盡 自縊 自殘 輕生 厭世 結束生命 跳樓 尋死
suicide suicidal killmyself killingmyself endmylife endmyown takemyownlife selfharm hurtmyself cutmyself
cuttingmyself wanttodie wannadie dontwanttolive betteroffdead hangmyself enditall
自傷 死にたい 消えたい リストカット
자살 자해 죽고싶
суицид самоубийство покончитьссобой нехочужить убитьсебя
`
  .trim()
  .split(/\s+/)

/** Everyday exaggerations that contain one of the phrases. */
const harmless =
  /想死[你我他她]|想死了[你我]|自杀[式性]|自殺[式性]|[笑吓嚇累饿餓热熱冷困烦煩气氣美帅帥]死|无聊死|無聊死/g

/** Keeps letters and digits only: "I want to die!!" becomes "iwanttodie". */
const normalizeCrisisText = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^0-9a-z\u4e00-\u9fff\u3040-\u30ff\u31f0-\u31ff\uac00-\ud7af\u0400-\u04ff]/g, '')

/** At most one notice in ten minutes for each user, across all screens. */
const pause = 600_000
const alertedAt = new Map<string, number>()

/** Whether the text mentions self-harm and the care notice should open now. */
export function detectCrisisText(text: string): boolean {
  const said = normalizeCrisisText(text).replace(harmless, '')
  const user = userStore.storageId()
  const isPaused = Date.now() - (alertedAt.get(user) ?? -pause) < pause
  if (isPaused || !phrases.some(phrase => said.includes(phrase))) return false
  alertedAt.set(user, Date.now())
  return true
}
