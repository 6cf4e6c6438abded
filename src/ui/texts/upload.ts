export const upload = {
  blurryTitle: ['图片较模糊，请重新上传', 'The image is too blurry'],
  blurryBody: [
    '请重新拍摄一张更清晰的检验单照片，尽量让文字对焦、纸张完整入镜、避免反光。',
    'Retake the photo with the text in focus, the full page visible, and as little glare as possible.',
  ],
  noItemsTitle: ['未识别到清晰的检验项目', 'No clear lab results were found'],
  noItemsBody: [
    '请重新拍摄，尽量让检验单完整入镜、文字清楚、避免反光。',
    'Retake the photo with the full report visible, clear text, and minimal glare.',
  ],
  timeoutTitle: ['识别时间过长，请稍后重试', 'Recognition is taking too long'],
  timeoutBody: [
    '这通常是网络或识别服务繁忙导致。你可以稍后重新识别。',
    'The network or recognition service may be busy. Please try again later.',
  ],
  invalidTitle: ['识别结果异常，请重新识别', 'The recognition result could not be processed'],
  invalidBody: [
    'AI 返回的内容没有整理成可保存的结果，重新识别通常可以恢复。',
    'The AI response was not in a format that can be saved. Trying recognition again usually resolves this.',
  ],
  providerTitle: ['识别服务暂时不可用', 'Recognition is temporarily unavailable'],
  providerBody: [
    '请稍后重试；如果多次失败，建议重新上传一张更清晰的照片。',
    'Please try again later. If it keeps failing, upload a clearer photo.',
  ],
  failedTitle: ['识别失败', 'Recognition Failed'],
  failedBody: [
    '请检查网络后重试，或重新上传一张更清晰的检验单照片。',
    'Check your connection and try again, or upload a clearer lab report photo.',
  ],
} as const
