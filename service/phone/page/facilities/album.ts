import { Failure, type Facility } from '../phone'
import { describePicture } from './share'

/** The photo album, which keeps nothing. */
const album: Facility = ({ prompt, text }) => ({
  async saveToAlbum(picture) {
    const details = await describePicture(picture)
    const answer = await prompt({
      name: 'album.save',
      details,
      title: `${text('相册', '相簿', 'Photos', '写真', '사진', 'Фото')}\n${details}`,
      choices: {
        allow: text('保存', '儲存', 'Save', '保存', '저장', 'Сохранить'),
      },
    })
    if (answer === 'cancel') throw new Failure('denied')
  },
})
export default album
