export const shell = {
  openElsewhere: [
    'Orivane 已在另一个窗口中打开。\n关闭那个窗口后，这里会自动继续。',
    'Orivane is open in another window.\nClose that one, and this one goes on by itself.',
  ],
} as const
