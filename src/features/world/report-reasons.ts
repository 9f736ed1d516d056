/** The text keys of the reasons for reporting a person or a comment, in the order shown. */
export const reportReasons = [
  'report.hateSpeech',
  'report.abuseHarassment',
  'report.violentSpeech',
  'report.childSafety',
  'report.illegalBehavior',
  'report.spam',
]
