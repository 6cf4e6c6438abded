import type { LoopingFilmProps } from '@/platform/looping-film.types'

/** Tests see no films. */
export const LoopingFilm: (props: LoopingFilmProps) => null = () => null
