export const shell = {
  unbuilt: ['此页面尚未完成', 'This page isn’t finished yet'],
  openElsewhere: [
    'Orivane 已在另一个窗口中打开。\n请先关闭那个窗口，再回到这里重试。',
    'Orivane is open in another window.\nClose that one first, then try again here.',
  ],
} as const
