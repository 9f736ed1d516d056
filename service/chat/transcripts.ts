/** There is no speech recognition here: the transcript depends only on the length of the speech. */
const transcripts: Record<string, [short: string, longer: string, long: string]> = {
  'zh-CN': ['在吗？', '我今天有点累。', '我刚到家，外面下着雨，就想听听你的声音。'],
  'zh-TW': ['在嗎？', '我今天有點累。', '我剛到家，外面下著雨，就想聽聽你的聲音。'],
  'en-US': ['Hello?', 'I am a little tired today.', 'I just got home in the rain, and I wanted to hear you.'],
  'ja-JP': ['こんにちは。', '今日はちょっと疲れたよ。', '雨の中を帰ってきたところ。声が聞きたくなったんだ。'],
  'ko-KR': ['안녕?', '오늘은 좀 피곤해.', '비가 오는데 방금 집에 왔어. 네 목소리가 듣고 싶었어.'],
  'ru-RU': [
    'Привет!',
    'Я сегодня немного устал.',
    'Я только пришёл, на улице дождь. Захотелось услышать тебя.',
  ],
}

export function simulatedTranscript(locale: string, ms: number): string {
  const [short, longer, long] = transcripts[locale] ?? transcripts['zh-CN']
  return ms < 900 ? short : ms < 2200 ? longer : long
}
