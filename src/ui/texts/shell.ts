export const shell = {
  openElsewhere: [
    'Orivane 已在另一个窗口中打开。\n关闭那个窗口后，这里会自动继续。',
    'Orivane is open in another window.\nClose that one, and this one goes on by itself.',
  ],
  recordDamaged: ['记录文件损坏了', 'The Record File Was Damaged'],
  recordMadeAnew: [
    '能读出的内容都已放进新的记录。开启了云端同步的话，其余内容会自动补回来。',
    'All that could be read is in a new record. With cloud sync on, the rest comes back by itself.',
  ],
} as const
