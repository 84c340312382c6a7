/** Each with the character that it looks like, where the standard decomposition has none or another. */
const LOOK_ALIKES =
  "⺁厂⺂乛⺃乚⺄乙⺅亻⺆冂⺈刀⺉刂⺊卜⺋㔾⺌小⺍小⺎兀⺏尣⺐尢⺒巳⺓幺⺔彑⺕彐⺖忄⺗心⺘扌⺙攵⺛旡⺜日⺝月⺞歺⺠民⺡氵⺢氺⺣灬⺤爫⺥爫⺦丬⺧牛⺨犭⺩王⺫目⺬示⺭礻⺯糹⺰纟⺱罓⺲罒⺳㓁⺴冗⺶羊⺹耂⺺肀⺻聿" +
  "⺼肉⺾艹⺿艹⻀艹⻁虎⻂衤⻃覀⻄西⻅见⻆角⻈讠⻉贝⻋车⻌辶⻍辶⻎辶⻏邑⻐钅⻑長⻒镸⻓长⻔门⻖阝⻗雨⻘青⻙韦⻚页⻛风⻜飞⻝食⻟飠⻠饣⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻫斉⻬齐⻭歯⻮齿⻯竜⻰龙⻱龜⻲亀⼾户㬵胶";

const ORDINARY = new Map((LOOK_ALIKES.match(/../g) ?? []).map(([radical, character]) => [radical, character]));

/** Some PDFs hold radicals in place of the characters that are drawn alike, such as ⽤ for 用: here they are ordinary. */
export const withOrdinaryCharacters = (text: string) =>
  text.replace(/[\u2e80-\u2fdf㬵]/g, (radical) => ORDINARY.get(radical) ?? radical.normalize("NFKC"));
