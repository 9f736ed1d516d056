const notes: Record<string, string> = {
  'zh-CN': '这是本地服务的示例页面。正式的文件由运营方的服务提供。',
  'zh-TW': '這是本地服務的示範頁面。正式的文件由營運方的服務提供。',
  'en-US': 'This is a sample page of the local service. The real document comes from the operator’s service.',
  'ja-JP': 'これはローカルサービスのサンプルページです。正式な文書は運営者のサービスが提供します。',
  'ko-KR': '로컬 서비스의 예시 페이지입니다. 정식 문서는 운영자의 서비스가 제공합니다.',
  'ru-RU': 'Это пример страницы локального сервиса. Настоящий документ предоставляет сервис оператора.',
}

/** A placeholder for the operator's agreements and rules. */
export const sampleDocument = (language = '') => `<!doctype html>
<meta charset="utf-8" />
<meta name="viewport" content="width=device-width" />
<title>Quenvale</title>
<style>
  body { margin: 0; padding: 32px 24px; background: #fffdf9; color: #2f2a22; font: 16px/1.7 system-ui, sans-serif }
  h1 { font: 600 24px/1.4 serif }
</style>
<h1>Quenvale</h1>
<p>${notes[language] ?? notes['zh-CN']}</p>
`
