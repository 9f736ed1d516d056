import { isRecord } from '../json'
import { matchStoryLanguage, storyLanguages } from '../languages'

/** Cards speak the story's language, not the interface's. Columns follow `storyLanguages`. */
// prettier-ignore
export const cardLabelTranslations: Readonly<Record<string, readonly string[]>> = {
  environment: ['环境', '環境', 'Environment', '環境', '환경', 'Обстановка', 'Umgebung', 'Décor', 'Ambiente', 'Bối cảnh', 'สภาพแวดล้อม'],
  time: ['时间', '時間', 'Time', '時刻', '시간', 'Время', 'Zeit', 'Heure', 'Hora', 'Thời gian', 'เวลา'],
  weather: ['天气', '天氣', 'Weather', '天気', '날씨', 'Погода', 'Wetter', 'Météo', 'Tempo', 'Thời tiết', 'อากาศ'],
  relationship: ['关系', '關係', 'Relationship', '関係', '관계', 'Отношения', 'Beziehung', 'Relation', 'Relação', 'Quan hệ', 'ความสัมพันธ์'],
  trust: ['信任', '信任', 'Trust', '信頼', '신뢰', 'Доверие', 'Vertrauen', 'Confiance', 'Confiança', 'Tin tưởng', 'ความไว้ใจ'],
  guard: ['戒备', '戒備', 'Guard', '警戒', '경계', 'Настороженность', 'Vorsicht', 'Méfiance', 'Cautela', 'Cảnh giác', 'ความระแวง'],
  clue: ['线索', '線索', 'Clue', '手がかり', '단서', 'Улика', 'Hinweis', 'Indice', 'Pista', 'Manh mối', 'เบาะแส'],
  confidence: ['可信度', '可信度', 'Confidence', '信憑性', '신빙성', 'Достоверность', 'Gewissheit', 'Fiabilité', 'Fiabilidade', 'Độ tin cậy', 'ความน่าเชื่อถือ'],
  inventory: ['随身物品', '隨身物品', 'Inventory', '持ち物', '소지품', 'Снаряжение', 'Inventar', 'Inventaire', 'Inventário', 'Hành trang', 'ของติดตัว'],
  mainhand: ['主手', '主手', 'Main hand', '利き手', '주 손', 'В руке', 'Haupthand', 'En main', 'Na mão', 'Tay thuận', 'มือหลัก'],
  offhand: ['副手', '副手', 'Off hand', '逆の手', '보조 손', 'В другой', 'Nebenhand', 'Autre main', 'Outra mão', 'Tay phụ', 'มือรอง'],
  outfit: ['衣着', '衣著', 'Outfit', '服装', '옷차림', 'Одежда', 'Kleidung', 'Tenue', 'Roupa', 'Trang phục', 'ชุด'],
  pocket: ['口袋', '口袋', 'Pocket', 'ポケット', '주머니', 'Карман', 'Tasche', 'Poche', 'Bolso', 'Túi', 'กระเป๋า'],
  status: ['当前状态', '當前狀態', 'Status', 'ステータス', '현재 상태', 'Статус', 'Status', 'Statut', 'Estado atual', 'Trạng thái', 'สถานะปัจจุบัน'],
  currentlocation: ['当前位置', '當前位置', 'Here', '現在地', '현재 위치', 'Здесь', 'Hier', 'Ici', 'Aqui', 'Ở đây', 'ที่นี่'],
  name: ['名字', '名字', 'Name', '名前', '이름', 'Имя', 'Name', 'Nom', 'Nome', 'Tên', 'ชื่อ'],
  state: ['状态', '狀態', 'State', '状態', '상태', 'Состояние', 'Zustand', 'État', 'Estado', 'Tình trạng', 'สถานะ'],
  phase: ['阶段', '階段', 'Phase', '段階', '단계', 'Этап', 'Phase', 'Phase', 'Fase', 'Giai đoạn', 'ขั้นตอน'],
  progress: ['进度', '進度', 'Progress', '進捗', '진행도', 'Прогресс', 'Fortschritt', 'Avancée', 'Progresso', 'Tiến độ', 'ความคืบหน้า'],
  sender: ['发件人', '寄件人', 'From', '差出人', '보낸 사람', 'От кого', 'Von', 'De', 'De', 'Người gửi', 'จาก'],
  message: ['内容', '內容', 'Message', '本文', '내용', 'Сообщение', 'Nachricht', 'Message', 'Mensagem', 'Nội dung', 'ข้อความ'],
  title: ['标题', '標題', 'Title', 'タイトル', '제목', 'Заголовок', 'Titel', 'Titre', 'Título', 'Tiêu đề', 'หัวข้อ'],
  place: ['地点', '地點', 'Place', '場所', '장소', 'Место', 'Ort', 'Lieu', 'Local', 'Địa điểm', 'สถานที่'],
  fog: ['迷雾', '迷霧', 'Fog', '霧', '안개', 'Туман', 'Nebel', 'Brouillard', 'Nevoeiro', 'Sương mù', 'หมอก'],
}

const rowsByConcept = new Map(Object.entries(cardLabelTranslations))
const rowsByChineseWord = new Map<unknown, readonly string[]>(
  Object.values(cardLabelTranslations).map(row => [row[0], row]),
)

/** An unknown language gets simplified Chinese. */
function cardLanguageIndex(lang?: string): number {
  const language = matchStoryLanguage(lang) ?? 'zh-CN'
  return storyLanguages.findIndex(({ code }) => code === language)
}

/** Translates a field's tag; a tag that is no known concept stays as written. */
export const cardLabel = (key: string, lang?: string): string =>
  rowsByConcept.get(key.toLowerCase())?.[cardLanguageIndex(lang)] ?? key

/** A deep copy in which every `label` and `text` that is a concept's simplified Chinese word is translated. */
export function localizeCardLabels<T>(tree: T, lang?: string): T {
  const column = cardLanguageIndex(lang)
  function translate(value: unknown, key?: string): unknown {
    if (Array.isArray(value)) return value.map(item => translate(item))
    if (isRecord(value))
      return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, translate(item, key)]))
    return key === 'label' || key === 'text' ? (rowsByChineseWord.get(value)?.[column] ?? value) : value
  }
  return translate(tree) as T
}
