const table = `
羟qiang 氯lv,lu 喹kui 硫liu 酸suan 纷fen 乐le,yue 赛sai 能neng 醋cu 泼po 尼ni 松song 强qiang
的de,di 甲jia 龙long 基ji 美mei 卓zhuo 地di 塞se,sai 米mi 吗ma 替ti 麦mai 考kao 酚fen 酯zhi
霉mei 骁xiao 悉xi 钠na 肠chang 溶rong 片pian 芙fu 环huan 磷lin 酰xian 胺an 唑zuo 嘌piao 呤ling
氨an 蝶die 他ta 克ke 莫mo 司si 孢bao 素su 菌jun 来lai 氟fu 特te 贝bei 利li 尤you 单dan,shan
抗kang 倍bei 力li 腾teng 泰tai 它ta 西xi 普pu 爱ai 阿a 鲁lu 妥tuo 昔xi 罗luo 华hua 伏fu 静jing
注zhu 人ren 免mian 疫yi 球qiu 蛋dan 白bai 脉mai 射she 用yong 沙sha 度du 反fan 应ying 停ting 布bu
洛luo 芬fen 葆bao 康kang 比bi 可ke 双shuang 扶fu 林lin 索suo 匹pi 拜bai 灵ling 法fa 依yi 诺nuo
肝gan 复fu 方fang 磺huang 噁e,wu 新xin 明ming 碳tan 钙gai 尔er 奇qi 维wei 生sheng 胆dan 化hua
醇chun 骨gu 三san 盖gai 全quan 仑lun 膦lin 福fu 善shan 叶ye 厄e 坦tan 钾jia 柳liu 氮dan 吡bi
啶ding 艾ai 拉la 德de 得de 辛xin 托tuo 巴ba 瑞rui 乌wu 帕pa 达da 木mu 修xiu 那na 恩en 英ying 夫fu
类lei 戈ge 欣xin 珠zhu 雅ya 舒shu 盐yan 毛mao 果guo 芸yun 香xiang 碱jian 玻bo 璃li 滴di 眼yan
液ye 透tou 质zhi 羧suo 纤xian 聚ju 乙yi 烯xi
`

/** How each Chinese character of the common names is read, without its tone; ü is written v. */
export const MEDICATION_CHAR_READINGS: ReadonlyMap<string, readonly string[]> = new Map(
  table
    .trim()
    .split(/\s+/)
    .map((entry) => [entry.slice(0, 1), entry.slice(1).split(',')]),
)
