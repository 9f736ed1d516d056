import { hoursAgo } from '../dates'
import dolls from './dolls.json'
import { portraitPath } from './portrait'

/** The public dolls 3101 to 3160, the newest first. Users 1002 to 1013 own five each. */
export const worldDolls = () =>
  dolls.map(([agentName, tags, systemPrompt], seed) => {
    const adoptCnt = seed % 11 === 10 ? 0 : Math.round(((seed * 37 + 23) % 61) ** 2 / 2.4)
    // Every fifth doll has a single photo; the others have two or three.
    const looks = seed % 5 === 4 ? [0] : [0, 1, 2].slice(0, 2 + (seed % 2))
    return {
      agentId: String(3101 + seed),
      userId: 1002 + ((seed * 5) % 12),
      agentName,
      agentLogo: portraitPath(seed, 'cover'),
      agentAvatar: portraitPath(seed, 'full'),
      config: { agentImages: looks.map(look => portraitPath(seed, 'full', look)) },
      publishStatus: 1,
      adoptCnt,
      citedCnt: adoptCnt,
      tags: tags.split(' '),
      createdAt: hoursAgo(seed * 7 + 1),
      introduction: systemPrompt.split(/[。\n]|\. /)[0],
      systemPrompt,
      greeting: `你来啦。我是${agentName}。`,
    }
  })
