import type { SharePlugin } from '../../../../src/platform/share'
import { Failure, type Facility } from '../phone'

export async function describePicture(picture: Blob) {
  const image = new Image() // unlike createImageBitmap, it reads SVG
  image.src = URL.createObjectURL(picture)
  await image.decode()
  URL.revokeObjectURL(image.src)
  return `${picture.type} ${image.width} × ${image.height}`
}

/** WeChat, QQ and Weibo. Nothing is sent anywhere: the prompt shows what the app would have received. */
const share: Facility = ({ prompt, text }) => {
  const app =
    (name: string): SharePlugin['weixin'] =>
    async request => {
      const picture = 'image' in request ? request.image : request.thumbnail
      const details = {
        ...request,
        app: name,
        image: undefined,
        thumbnail: undefined,
        picture: picture && (await describePicture(picture)),
      }
      const content = 'image' in request ? details.picture : `${request.title}\n${request.href}`
      const answer = await prompt({
        name: 'share.send',
        details,
        title: `${name}${request.scene === 'WXSceneTimeline' ? ' Moments' : ''}\n${content}`,
        choices: {
          send: text('发送', '傳送', 'Send', '送信', '보내기', 'Отправить'),
          missing: text(
            '未安装该应用',
            '未安裝該應用',
            'App not installed',
            'アプリ未インストール',
            '앱이 설치되지 않음',
            'Приложение не установлено',
          ),
          fail: text('发送失败', '傳送失敗', 'Sending fails', '送信に失敗', '전송 실패', 'Сбой отправки'),
        },
      })
      const codes = { cancel: 'cancelled', missing: 'notInstalled', fail: 'failed' }
      if (answer !== 'send') throw new Failure(codes[answer])
    }
  const plugin: SharePlugin = { weixin: app('WeChat'), qq: app('QQ'), sinaweibo: app('Weibo') }
  return { plugins: { share: plugin } }
}
export default share
