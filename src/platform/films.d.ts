declare module '*.webm' {
  import type { VideoSource } from 'expo-video'
  const film: VideoSource
  export default film
}
