import { expect, test } from '@jest/globals'
import { waitFor } from '@testing-library/react-native'
import { cameraPhoto } from '@/platform/camera-photo.fixture'
import { files } from '@/platform/files'
import { pickerAnswers } from '@/platform/image-picker.node'
import { currentPath, press, see, signIn, startApp } from './app'

test('a photo that was lost behind the camera is read after all', async () => {
  await startApp()
  await signIn()
  const photo = `${files.cacheDirectory}ImagePicker/photo.jpeg`
  await files.writeBytes(photo, await cameraPhoto())
  pickerAnswers.lostPhotos = [photo]
  await startApp()

  await press('上传')
  await press('继续使用')
  await see('刚拍摄')
  await press('AI 识别并整理')
  await press('同意并开始识别')
  await see('正在读取报告内容…')
  await waitFor(() => expect(currentPath()).toMatch(/^\/report\/(?!uploading)/))
  // Its copy lies with the record by now.
  expect(await files.list(files.cacheDirectory)).not.toContain('photo.jpeg')
})
