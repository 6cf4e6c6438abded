export const tabs = {
  today: ['今日', 'Today'],
  timeline: ['时间线', 'Timeline'],
  metrics: ['指标', 'Metrics'],
  upload: ['上传', 'Upload'],
  me: ['我的', 'Me'],
} as const
