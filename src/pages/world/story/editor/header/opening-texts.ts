import { t } from '@/texts'
import type { Story } from '../story'

/** Without chapters the opening is the story's only starting point, and is named so. */
export const openingTexts = (story: Story) =>
  story.hasChapters
    ? { title: t('story.secOpening'), placeholder: story.text('story.phOpening') }
    : {
        title: t('story.secSeed'),
        placeholder: story.text('story.phSeed'),
        note: story.text('story.seedNote'),
      }
