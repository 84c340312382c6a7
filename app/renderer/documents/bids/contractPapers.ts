/*
 * Lays out the text of each contract as sheets of blocks. A paper is a function that takes the
 * gathered content and returns a list of sheets, each a list of blocks in printing order; standing
 * clauses are written out here, while parties, lines and terms come from the content. The numbers
 * of the sections are part of their headings, so adding or moving one means renumbering those
 * after it by hand.
 */
import { trimmed } from "../../core/basics/texts";
import type { ContractTemplateKey } from "../../core/records/bids";
import { facts, heading, line, orDash, spacer, title, yuanEach } from "./blocks";
import {
  amountLine,
  type ContractPaper,
  clauses,
  HANDWRITTEN_DATE,
  lineTable,
  noteOf,
  OPEN_POINTS,
  para,
  payee,
  qtyOf,
  seals,
  yuan,
} from "./contractParts";
import { type ContractParty, contractTemplateLabel, DEFAULT_DELIVERY_MODE } from "./contracts";

// The contracts as they are signed. The clauses are the shop's standing ones; only what the editor shows goes into them.

const govPrint: ContractPaper = (content) => {
  // Payment text, delivery days, breach rate and dispute are taken from the terms; the way of
  // delivery is fixed wording in this paper. The table's widths come to 180 mm (36 + 56 + 22 + 16
  // + 23 + 27), so what one column gains another has to give up if the total is to stay.
  const { contract, name, signDate, a, b, items, terms } = content;
  // Each inner list becomes one page in `buildContractPages`, so this is where the sheets break. A
  // heading has to stay in the same list as its clauses to be printed above them.
  return [
    [
      title("政府采购印刷服务采购合同", name),
      spacer(10),
      facts(
        ["合同名称", name],
        ["合同编号", contract.contractNo],
        ["采购计划备案书/核准书编号", contract.planNo],
        ["采购人（甲方）", a.name],
        ["供应商（乙方）", b.name],
        ["合同签订地点", contract.signPlace],
      ),
      spacer(12),
      line(
        "根据《中华人民共和国政府采购法》《中华人民共和国民法典》等法律法规，以及本项目的采购文件和成交结果通知，甲乙双方在平等、自愿的基础上订立本合同，并共同遵守。",
        { size: 10.5, spaceAfterMm: 1.2 },
      ),
    ],
    [
      heading("一、采购合同项目付款方式"),
      para(terms.paymentText),
      heading("二、服务内容、单价、金额"),
      lineTable(items, [
        ["产品名称", 36, (item) => item.name],
        ["技术规格", 56, (item) => item.spec],
        ["备注", 22, (item) => item.remark],
        ["数量", 16, qtyOf, "right"],
        ["单价（元）", 23, (item) => `￥${yuanEach(item.price)}`, "right"],
        ["金额（元）", 27, (item) => `￥${yuan(item.amount)}`, "right"],
      ]),
      amountLine(content),
      heading("三、具体工艺要求"),
      ...clauses(
        "印刷质量以甲方签字确认的样稿为准，并符合国家现行的印刷行业标准。",
        "样稿与行业标准不一致的，按要求较高的一项执行。",
      ),
      heading("四、包装要求"),
      ...clauses(
        "外包装上应标明品名、规格、数量和收货单位。",
        "包装应能防潮、防压、防破损，适合运输和搬运。",
        "包装不符合要求的，甲方有权拒收，由此产生的费用由乙方承担。",
      ),
    ],
    [
      heading("五、交货时间、地点、方式"),
      para(`乙方在 ${terms.deliveryDays} 个工作日内将货物送至需方指定地点，交由需方指定收货人收货并签字。`),
      heading("六、验收标准"),
      ...clauses(
        "货物送达后由甲方按样稿、规格和数量验收；不符合约定的，甲方有权拒收并要求乙方限期重做或补足。",
        "货物毁损、灭失的风险在验收合格前由乙方承担，验收合格后由甲方承担。",
      ),
      heading("七、付款方式及期限"),
      para("验收合格后 10 日内由甲方一次性付清全部价款；使用财政资金支付的，按财政部门的规定办理。"),
      facts(["供应商名称", b.name], ["供应商开户银行名称", b.bank], ["银行账号", b.account]),
      spacer(1),
      ...clauses("甲方每次付款前，乙方应开具等额的正式发票。", "乙方依本合同应付的违约金，甲方可以从应付价款中扣除。"),
      heading("八、知识产权及保密"),
      ...clauses(
        "甲方提供的文稿、图片等资料及其印制成果归甲方所有，乙方不得用于本合同以外的用途。",
        "乙方保证其提供的服务不侵犯第三方的合法权益；发生侵权的，由乙方承担全部责任。",
        "乙方对接触到的甲方资料负有保密义务，直至该资料依法公开或甲方书面解除保密之日。",
      ),
    ],
    [
      heading("九、违约责任"),
      para(`由违约方承担合同金额 ${terms.breachRate}% 的经济责任。违约金不足以弥补甲方损失的，乙方还应负责赔偿。`),
      heading("十、因合同执行而产生问题的解决方式"),
      para(terms.dispute),
      heading("十一、其它约定事项"),
      ...clauses(
        "未经甲方书面同意，乙方不得将本合同的全部或部分义务转让给第三方。",
        "本合同一式三份，甲乙双方各执一份，报政府采购监督管理部门备案一份，自双方签字并盖章之日起生效。",
      ),
      ...noteOf(content),
      spacer(12),
      {
        type: "sign",
        left: {
          title: `采购人（盖章）：${a.name}`,
          lines: [`负责人或授权人代表：${a.leader}`, `地址：${a.address}`, `电话：${a.phone}`, `日期：${signDate}`],
        },
        right: {
          title: `供应商（盖章）：${b.name}`,
          lines: [`负责人：${b.leader}`, `地址：${b.address}`, `电话：${b.phone}`, `日期：${signDate}`],
        },
      },
    ],
  ];
};

const framePrint: ContractPaper = (content) => {
  // The table shows unit prices without quantities, so they need not add up to the total below:
  // 200 sheets at 0.5 show 0.5 above a total of 100. The small print under the table tells the
  // reader how the total comes about.
  const { contract, name, a, b, items, amount, terms } = content;
  // With both ends blank section nine is a single "—". With one of them, the other is dashed: a
  // start of 2025-01-01 alone gives "2025-01-01 至 —。".
  const { periodFrom, periodTo } = contract;
  // Used for both parties, so their sides have the same lines. The empty one in the middle is
  // drawn at full height and leaves room to write. The date is filled in by hand, which is why the
  // contract's own signing date does not appear in this paper.
  const signer = ({ leader }: ContractParty) => [`授权代表（签字）：${leader}`, "", HANDWRITTEN_DATE];
  return [
    [
      title("打印复印装订合同", name),
      spacer(4),
      para(`甲方：${a.name}`),
      para(`乙方：${b.name}`),
      para("甲乙双方经友好协商，就甲方委托乙方提供打印、复印、装订服务一事达成如下协议："),
      heading("一、服务类型"),
      para("打印、出图、装订等服务项目"),
      heading("二、付款方式"),
      para(terms.paymentText),
      heading("三、单项明细报价"),
      lineTable(
        items,
        [
          ["名称", 62, (item) => item.name],
          ["规格", 68, (item) => item.spec],
          ["单位", 20, (item) => item.unit || "项", "center"],
          ["价格（元）", 30, (item) => yuanEach(item.price), "right"],
        ],
        [`合计 ￥${yuan(amount)}`],
      ),
      line(
        "以上为含税单价，合计按报价单所列数量计算。因甲方调整数量、纸张、页数或装订方式引起的价格变动，由甲方承担。",
        {
          size: 9,
          spaceAfterMm: 1.2,
        },
      ),
    ],
    [
      heading("四、交货方式"),
      para(terms.deliveryMode),
      heading("五、印刷质量标准"),
      ...clauses(
        "成品质量以双方确认的样品为准。",
        "甲方对质量有异议的，应在收货后三个工作日内提出，逾期视为验收合格。",
      ),
      heading("六、乙方责任"),
      ...clauses(
        "妥善保管甲方提供的原稿和电子文件，不得遗失、损坏。",
        "按甲方要求的份数制作，不得私自加印或留存。",
        "对甲方交付的资料逐件清点、登记，完工后全部归还。",
      ),
      heading("七、知识产权及保密"),
      ...clauses(
        "甲方文件的知识产权归甲方所有，乙方应采取措施防止文件外泄。",
        "因乙方原因造成文件泄露的，乙方承担由此产生的法律责任和经济损失。",
      ),
      heading("八、违约责任"),
      ...clauses(
        "乙方未按约定的质量或时间交付的，应免费重做，并赔偿甲方因此受到的直接损失。",
        "甲方未按约定付款的，乙方有权暂停服务，直至款项付清。",
        "履行中发生争议的，双方本着诚信原则协商解决。",
      ),
      heading("九、合同期限"),
      para(trimmed(periodFrom) || trimmed(periodTo) ? `${orDash(periodFrom)} 至 ${orDash(periodTo)}。` : "—"),
      heading("十、其他"),
      para("本合同一式两份，甲乙双方各执一份。"),
      ...noteOf(content),
      spacer(10),
      {
        type: "sign",
        left: { title: `甲方（盖章）：${a.name}`, lines: signer(a) },
        right: { title: `乙方（盖章）：${b.name}`, lines: signer(b) },
      },
    ],
  ];
};

const adProduction: ContractPaper = (content) => {
  // The terms are already completed from the template here, so they go into the sentences without
  // a check for blanks.
  const { contract, name, signDate, a, b, items, terms } = content;
  // The way and the place are chosen together, since they have to agree: when the customer
  // collects, the place is party B's address, otherwise party A's. The comparison is exact, so a
  // mode worded even slightly differently counts as delivery to party A. A party without an
  // address gets a general phrase; otherwise the sentence would end in nothing.
  const [delivery, place] =
    terms.deliveryMode === DEFAULT_DELIVERY_MODE
      ? ["通知甲方自取", b.address || "乙方经营场所"]
      : [terms.deliveryMode, a.address || "甲方指定地点"];
  // In section two the way of delivery follows directly on "完成制作并", so it has to read as something
  // party B does, as "通知甲方自取" does.
  return [
    [
      title("广告制作合同", name),
      spacer(8),
      facts(
        ["合同名称", name],
        ["合同编号", contract.contractNo],
        ["甲方（委托方）", a.name],
        ["乙方（制作方）", b.name],
        ["签订地点", contract.signPlace],
        ["签订日期", signDate],
      ),
      spacer(8),
      heading("一、项目内容与制作要求"),
      lineTable(items, [
        ["项目名称", 34, (item) => item.name],
        ["规格 / 材质工艺", 62, (item) => item.spec],
        ["数量", 16, qtyOf, "right"],
        ["单价（元）", 24, (item) => yuanEach(item.price), "right"],
        ["金额（元）", 26, (item) => yuan(item.amount), "right"],
      ]),
      amountLine(content),
    ],
    [
      heading("二、制作周期与交付"),
      para(
        `乙方应在 ${terms.deliveryDays} 个工作日内完成制作并${delivery}；交付地点：${place}。安装类项目由乙方负责现场安装并清理现场。`,
      ),
      heading("三、验收与质保"),
      ...clauses(
        "甲方应在交付时验收；交付后 3 个工作日内未提出书面异议的，视为验收合格。成品有明显色差、尺寸偏差超过 2 毫米或材质不符的，乙方免费重做。",
        "质保期自验收合格之日起计算：户外喷绘 6 个月，门头及安装类项目 12 个月。",
      ),
      heading("四、付款方式"),
      para(terms.paymentText),
      payee(content),
      heading("五、知识产权"),
      ...clauses(
        "甲方保证其提供的文字、图片、商标等素材来源合法；因素材引起的纠纷由甲方负责。",
        "甲方付清全部款项后，为本项目制作的成品及设计稿归甲方使用。",
      ),
      heading("六、安全责任"),
      ...clauses(
        "乙方安装时应遵守高处作业、临时用电和动火作业的安全规定，施工期间的安全责任由乙方承担。",
        "安装前双方应共同确认现场的墙体、用电等条件；条件不具备的，由甲方负责整改后再行安装。",
      ),
      heading("七、违约责任"),
      para(`由违约方承担合同金额 ${terms.breachRate}% 的经济责任；违约金不足以弥补对方实际损失的，还应赔偿差额。`),
      heading("八、争议解决"),
      para(terms.dispute),
      heading("九、其他约定"),
      ...OPEN_POINTS,
      ...noteOf(content),
      spacer(10),
      seals(content, "制作方"),
    ],
  ];
};

const yearFrame: ContractPaper = (content) => {
  // A frame agreement fixes no lines and no amount: prices come from the quote or price list
  // attached to it, so the content's items and amount are not used. The penalties are daily rates
  // written into the clauses, and the breach rate and dispute text of the terms do not appear.
  const { contract, name, signDate, a, b, terms } = content;
  // The period is printed twice, among the facts and in section eight. Dashing the missing ends
  // once, up here, keeps both places the same and the sentence readable.
  const [from, to] = [orDash(contract.periodFrom), orDash(contract.periodTo)];
  // Two sheets: what is supplied and how it is ordered, then payment, ending and seals. Of the
  // terms only the delivery days and the payment text are printed.
  return [
    [
      title("年度印刷服务框架协议", name),
      spacer(8),
      facts(
        ["协议编号", contract.contractNo],
        ["甲方（委托方）", a.name],
        ["乙方（服务方）", b.name],
        ["协议期限", `${from} 至 ${to}`],
        ["签订地点", contract.signPlace],
        ["签订日期", signDate],
      ),
      spacer(8),
      para("甲乙双方经友好协商，就乙方在协议期限内为甲方提供印刷及相关服务，达成如下协议："),
      heading("一、服务范围"),
      para("打印、复印、装订、喷绘写真及相关图文制作服务，具体项目以甲方每次下达的制作单为准。"),
      heading("二、价格与核价"),
      ...clauses(
        "各项服务按乙方的报价单或价目表核价，报价单或价目表作为本协议附件。",
        "价格需要调整的，乙方应提前 15 天书面通知甲方，经双方确认后执行。",
      ),
      heading("三、下单与交付"),
      para(
        `甲方以制作单 / 微信 / 邮件形式下单，乙方在 ${terms.deliveryDays} 个工作日内交付；加急单的价格与交期双方另行确认。`,
      ),
      heading("四、质量与重做"),
      ...clauses(
        "甲方对质量有异议的，应在收货后 3 个工作日内书面提出；经核实属乙方责任的，乙方免费重做。",
        "乙方妥善保管甲方提供的原稿和电子文件，完工后按甲方要求归还或删除。",
      ),
    ],
    [
      heading("五、结算方式"),
      para(terms.paymentText),
      payee(content),
      heading("六、保密与知识产权"),
      para("乙方对甲方提供的资料负有保密义务，不得向第三方泄露；甲方资料的知识产权始终归甲方所有。"),
      heading("七、违约与终止"),
      ...clauses(
        "乙方逾期交付的，每逾期一天按该批次金额的 1% 支付违约金；逾期超过 7 天的，甲方有权取消该批次。",
        "甲方逾期付款的，每逾期一天按未付金额的 0.5% 支付违约金。",
        "一方严重违约，经书面催告仍未改正的，另一方有权终止本协议。",
      ),
      heading("八、协议期限与续签"),
      para(`本协议自 ${from} 起至 ${to} 止；期满前 30 天双方均未提出异议的，自动续签一年。`),
      heading("九、其他约定"),
      ...OPEN_POINTS,
      ...noteOf(content),
      spacer(10),
      seals(content, "服务方"),
    ],
  ];
};

export const supplement: ContractPaper = (content) => {
  // The terms are left out, because the original contract's stay in force; only the change and the
  // amount after it are stated.
  const { contract, name, signDate, a, b } = content;
  // A supplement's template is that of the contract it changes, hence the label as that contract's
  // name. The number is dashed here because it also goes into the opening sentence, where `facts`
  // cannot do it; a "—" passes through `facts` unchanged.
  const [label, baseNo] = [contractTemplateLabel(contract.template), orDash(contract.baseNo)];
  // A single sheet. If no change was entered, section one prints a bracketed reminder, so that the
  // gap shows on paper instead of an empty clause.
  return [
    [
      title("补充协议", name),
      spacer(8),
      facts(
        ["协议编号", contract.contractNo],
        ["原合同名称", label],
        ["原合同编号", baseNo],
        ["甲方（委托方）", a.name],
        ["乙方（服务方）", b.name],
        ["签订日期", signDate],
      ),
      spacer(8),
      para(`甲乙双方就《${label}》（编号 ${baseNo}，以下简称原合同）达成如下补充协议：`),
      heading("一、变更事项"),
      para(trimmed(contract.changeText) || "（变更事项待填写：写清增项 / 减项 / 金额调整 / 工期变更的具体内容）"),
      heading("二、变更后合同金额"),
      amountLine(content),
      heading("三、其他约定"),
      para("原合同的其他条款继续有效；本协议与原合同不一致的，以本协议为准。"),
      para("本协议一式两份，甲乙双方各执一份，自双方签字并盖章之日起生效，与原合同具有同等法律效力。"),
      ...noteOf(content),
      spacer(12),
      seals(content, "服务方"),
    ],
  ];
};

/**
 * The record type demands a paper for every template key, so a new key does not compile until it
 * has one. The supplement is not among them, since it is chosen by the contract's kind and not by
 * its template.
 */
export const CONTRACT_PAPERS: Readonly<Record<ContractTemplateKey, ContractPaper>> = {
  "gov-print": govPrint,
  "frame-print": framePrint,
  "ad-production": adProduction,
  "year-frame": yearFrame,
};
