/** The oldest browsers that the app supports. The build targets them and the linter checks against them. */
export const oldestBrowsers = { chrome: '97', ios: '15.4' }
