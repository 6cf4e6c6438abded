export const uploading = {
  network: [
    '网络已断开（可能是 App 切到后台被暂停）。点重试继续。',
    'The connection was interrupted, possibly while the app was in the background. Tap Try Again to continue.',
  ],
  failed: ['上传失败，请重试。', 'Upload failed. Please try again.'],
  resultUnknownTitle: ['上传结果待确认', 'Check upload result'],
  resultUnknownBody: [
    '连接中断，还不知道这份资料有没有传到。照片还在这台手机上：点“重试”会先核对，不会重复上传。',
    'The connection was interrupted, and it is not known whether this document has arrived. The photo is still on this phone: Try Again checks first, so nothing is uploaded twice.',
  ],
  statusUnknown: ['待核对', 'Check needed'],
  uploading: ['正在接收你的报告…', 'Receiving your report…'],
  waitingRecognition: ['正在读取报告内容…', 'Reading the report…'],
  waitingRecognitionSub: [
    '通常需要 30–60 秒，还在处理，不是卡住了。',
    'This usually takes 30–60 seconds. It is still processing, not stuck.',
  ],
  matching: ['正在整理识别内容…', 'Organizing recognized content…'],
  matchingSub: [
    '检验单会核对指标归属，其他医疗资料仅整理原文。',
    'Lab reports are matched to metrics; other medical files keep source text only.',
  ],
  finalizing: ['正在生成结果…', 'Generating results…'],
  finalizingSub: [
    '正在整理识别结果，即将可以核对。',
    'Finishing the recognized results for your review.',
  ],
  statusUploading: ['图片上传中', 'Uploading image'],
  statusRecognizing: ['文字识别中', 'Reading text'],
  statusMatching: ['内容整理中', 'Organizing content'],
  statusFinalizing: ['生成结果中', 'Generating results'],
  statusFailed: ['处理失败', 'Failed'],
  processingFailed: ['这次没有处理完成', 'This report was not completed'],
  highPeak: [
    '当前识别任务较多，你可以先返回，处理会在后台继续。',
    'Recognition is busy. You can leave and processing will continue in the background.',
  ],
  queueAhead: [
    '前方还有 {{count}} 份材料，你可以先返回，处理会在后台继续。',
    '{{count}} items are ahead. You can leave and processing will continue in the background.',
  ],
  queueEstimate: [
    '预计还需约 {{count}} 分钟，你可以先返回，处理会在后台继续。',
    'About {{count}} minutes remaining. You can leave and processing will continue in the background.',
  ],
  mayLeave: [
    '你可以先返回，处理会在后台继续。',
    'You can leave and processing will continue in the background.',
  ],
  uploadingSub: [
    '正在把图片发送到服务器，请保持网络连接。',
    'Sending the image to the server. Keep the network connected.',
  ],
  reportImage: ['资料图片', 'Document image'],
  stepUploading: ['图片上传', 'Upload image'],
  stepRecognizing: ['文字识别', 'Read text'],
  stepMatching: ['内容整理', 'Organize content'],
  stepFinalizing: ['生成结果', 'Generate result'],
  incomplete: ['上传未完成', 'Upload Not Finished'],
  incompleteBody: [
    '现在返回会丢弃这次上传，确认吗？',
    'Leaving now will discard this upload. Continue?',
  ],
  keepUploading: ['继续上传', 'Keep Uploading'],
  discard: ['丢弃返回', 'Discard and Leave'],
  newReport: ['新医疗资料', 'New Medical Document'],
} as const
