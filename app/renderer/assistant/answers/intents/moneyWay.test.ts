/*
 * Holds the judging of shop money to spoken sentences: which way it went, and whether a short note
 * is a sum with what it was for. Each sentence is first read by readSentence against one small
 * shop, and only the resulting pieces are judged. A sentence is expected to give undefined where
 * it tells of a debt, a price or an order and no money has moved. The first test guards the rows
 * of MONEY_WAYS themselves, whose order matters.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { findMoneyWay, isMatterWithSum, MONEY_WAYS, outlineOf } from "./moneyWay";

/**
 * Only these names are read as records. 老张, 王姐 or 房东 below are in none of the lists, so their
 * sentences must be judged by the wording alone.
 */
const shop = {
  customerNames: ["晨光", "启明中学"],
  supplierNames: ["恒丰"],
  colleagueNames: ["小李"],
  products: [
    { name: "名片", category: "" },
    { name: "海报", category: "" },
  ],
};

test("no way stands in the way of a later one: each row answers its own example", () => {
  for (const [way, , example] of MONEY_WAYS) {
    const said = outlineOf(readSentence(example, shop).pieces);
    // find stops at the first outline that fits, so a wide one placed too early would answer for a
    // later row. The example stands in both arrays so that a failure shows the sentence and not
    // just two ways.
    expect([example, MONEY_WAYS.find(([, outline]) => outline.test(said))?.[0]]).toEqual([example, way]);
  }
});

// Many rows differ by a word or two, and that is their point. 晨光还欠200 is a customer's open debt
// and gives undefined, while 晨光还欠的200付了 has the same 还欠 but also 付了, so the money counts as
// received. 顺丰赔了50 and 赔顺丰50 differ only in who pays.
test.each([
  ["隔壁放货在我们店，给了三百", "earned"],
  ["小李借店里五百，下个月还", "spent"],
  ["小李把借的五百还了", "earned"],
  ["晨光赔了我们一个展架，八十", "earned"],
  ["晨光让我们垫付了快递费22", "spent"],
  ["房东把多收的200退回来了", "earned"],
  ["楼上公司借场地开会，给了200", "earned"],
  ["启明中学先放2000，印东西从里面抵", "topped up"],
  ["打印机卡纸退了他5块", "given back"],
  ["客户开业，送花篮160", "spent"],
  ["晨光把台历的钱给了，880", "received"],
  ["晨光还欠200", undefined],
  ["晨光还欠的200付了", "received"],
  ["晨光充值1000元", "topped up"],
  ["给晨光充500", "topped up"],
  ["晨光还了2000欠款", "received"],
  ["老张给了300", "received"],
  ["王姐花店转来了60，微信", "received"],
  ["李姐花店要名片2盒，微信付了20", undefined],
  ["李记包子铺剩下的75转来了", "received"],
  ["GD2701020007的75收到了", "received"],
  ["刚收了500现金", "received"],
  ["纸皮卖给老刘46块", "earned"],
  ["帮邻居代收了一个月快递，人家给我二百辛苦费", "earned"],
  ["收废品的老刘把纸壳子拖走了，给了78块", "earned"],
  ["叫收废品的老刘搬东西，付了50", "spent"],
  ["老刘拉走纸壳子，给了35", "earned"],
  ["海报8张，他给了150，找他30", undefined],
  ["请人拉走旧柜子，给了50", "spent"],
  ["三个人每人补贴50元，付的现金", "spent"],
  ["晨光今天送来现金500，是上个月台历的钱", "received"],
  ["找收废品的拉走旧机器，花了60", "spent"],
  ["给卖菜的12块", "spent"],
  ["搬家公司收了我400", "spent"],
  ["客人嫌颜色不对，退了他60", "given back"],
  ["隔壁饭店转了800块给我", "received"],
  ["房东那边付了3800", "spent"],
  ["早饭付了15", "spent"],
  ["客户退了张海报，退他15元", "given back"],
  ["微信给我付了500", "received"],
  ["收定金200", "received"],
  ["办喜酒的老吴先交了100块定金", "received"],
  ["客户多付了10块", undefined],
  ["给我做80块钱的名片", undefined],
  ["晨光要做海报，放在门口，60乘90，做三块", undefined],
  ["给晨光做雨伞100把，单价25", undefined],
  ["买了墨盒5个，单价120", "spent"],
  ["办酒三十桌，每桌一张菜单", undefined],
  ["少做三块，三间还没装修", undefined],
  ["晨光帮我们印了一批 给了他800", "spent"],
  ["房东退了押金500", "earned"],
  ["桶装水不订了，水桶押金退给我们100", "earned"],
  ["记一笔收入：复印机租期到了，退回押金500元", "earned"],
  ["客户不租展架了，押金退了200", "given back"],
  ["快递员把启明中学的海报送过去了，我付了他22块钱运费", "spent"],
  ["启明中学给我们付了22块运费", "received"],
  ["晨光到店里付了500", "received"],
  ["楼上漏水，人家讲道理，赔了300", "earned"],
  ["小李把预支的500还回来了", "earned"],
  ["隔壁把借的500还我了", "earned"],
  ["把欠晨光的50找给他了", "given back"],
  ["顺丰赔了50", "earned"],
  ["赔顺丰50", "spent"],
  ["扣小李工资100", undefined],
  ["恒丰送来20包纸，48一包", "stocked up"],
  ["卖纸箱35元", "earned"],
  ["存了5000到银行", "moved over"],
  ["从微信转2000到支付宝", "moved over"],
  ["存了一千块", "moved over"],
  ["修电脑收了50", "received"],
  ["发票税点收了30", "received"],
  ["外卖38", "spent"],
  ["话费充了100", "spent"],
  ["名片3盒，先收了200定金", undefined],
  ["晨光赊账最多到5000，设上", undefined],
  ["给晨光5000的信用额度", undefined],
  ["侄女结婚用的KT板，60乘90，两块", undefined],
  ["帮朋友的咖啡店画了个图，收了800", "received"],
  ["替隔壁收快递，他给了5块", "either"],
  ["快递公司丢件赔了我们60", "earned"],
  ["王姐来拿名片，付了80现金", "received"],
  ["赵老板预付300支付宝", "received"],
  ["师傅来修门，付了80", "spent"],
  ["取件：晨光，尾款60", "received"],
  ["晨光的海报钱是小李替他带来的", "received"],
  ["晨光存的钱退给他400", "given back"],
  ["晨光重复付款了，把62打回去", "given back"],
])("%s: %s", (text, way) => {
  expect(findMoneyWay(readSentence(text, shop).pieces)).toBe(way);
});

// 名片 and 晨光 are a product and a customer of the shop above, so a sum behind them is no such note;
// 500以内 is a bound and no sum paid.
test.each([
  ["洗车 四十", true],
  ["门口的灯 120", true],
  ["名片 30", false],
  ["晨光 300", false],
  ["500以内的灯", false],
])("%s is a sum with what it was for: %s", (text, isNote) => {
  expect(isMatterWithSum(readSentence(text, shop).pieces)).toBe(isNote);
});
