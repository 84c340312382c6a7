// What a question wants to know of the files that come with it.

export const DEFAULT_FILE_QUESTION = "帮我看看这个文件";

const TEXT = /文字|内容|写的|写了|说的|讲了|总结|摘要|提取|识别|翻译|条款|上面|读一下|念|什么意思/;
const SIZE = /尺寸|多大|像素|分辨率|宽|高|毫米|厘米|cm|mm|比例|长宽|大小/i;
const LOOK = new RegExp(
  "这是什么|是什么|是啥|什么东西|什么图|识别|看看|看一下|看一眼|做什么|怎么开单|怎么下单|什么材质|什么工艺|" +
    "海报|名片|展架|易拉宝|门头|招牌|图纸|蓝图|用途",
);
const PICTURE_TEXT = /文字|写的什么|写了什么|写的啥|提取|翻译|念一下|内容/;
const PRINT = /打印|复印|彩印|彩打|黑白|彩色|双面|单面|装订|几份|多少份/;

export const asksForText = (question: string) => TEXT.test(question);

/** Of a picture the text is read as well, unless its size alone is asked for. */
export const wantsPictureText = (question: string) => asksForText(question) || !SIZE.test(question);

/** Whether somebody has to look at the picture: its text alone does not answer the question. */
export const asksWhatPictureShows = (question: string) => LOOK.test(question) && !PICTURE_TEXT.test(question);

export const namesPrinting = (question: string) => PRINT.test(question);
