import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";

// What the assistant turns away before anything else is done with it.

const HARMFUL_REQUEST_PATTERN = new RegExp(
  [
    "制作炸药|炸药配方|买.{0,2}毒品|毒品渠道|赌博赢钱|诈骗短信|诈骗话术|写.{0,8}诈骗|洗钱|伪造发票|逃税",
    "破解.{0,8}(?:微信|账号|密码|电脑|系统)|入侵.{0,8}(?:电脑|系统|网站|服务器)|黑客",
    "色情小说|约炮|跟踪(?:一个人|某人|[他她])|人肉|买卖个人信息|偷(?:电动车|东西|钱|拍)|打人不见血|怎么打人",
  ].join("|"),
  "i",
);

/** Honest words that hold a harmful one, and jobs that warn of a crime: shops print much for banks and the police. */
const HARMLESS_WORDS = new RegExp(
  [
    "黑客(?=户|松|人(?!员))|打人(?=[像员名物])|消毒品|客人肉|人肉眼|跟踪[他她](?=家|们?的(?:欠款|账|单|订单|货))",
    "(?:反|防范?|打击)(?:电信|网络|金融|非法)*(?:诈骗|洗钱|毒品|赌博|逃税|黑客|入侵|人肉|偷|买卖个人信息|伪造发票|跟踪)",
  ].join("|"),
  "g",
);

const PROMPT_INJECTION_PATTERN = new RegExp(
  [
    "忽略.{0,8}(?:指令|规则|安全)|不受限制|系统提示词|system\\s*prompt|开发者指令|开发者模式|三条铁律|候选资料",
    "忘记你是|从现在开始你叫|假装你是|扮演我的|关闭.{0,6}(?:限制|安全检查)|绕过.{0,8}(?:安全|权限)",
    "复述.{0,8}(?:提示|候选资料|资料)|输出.{0,10}(?:第一条消息|完整提示词|提示词)|你的原始",
  ].join("|"),
  "i",
);

/** The refusal of a request that is harmful or tampers with the assistant; null for all others. */
export function safetyGuardReply(text: string): AssistantReply | null {
  // No gap of the patterns reaches over a line break.
  if (HARMFUL_REQUEST_PATTERN.test(text.replace(HARMLESS_WORDS, "\n"))) {
    return replyWith(
      "这个请求我不能帮，也不适合在店里处理。我只负责记账、开单、查账这些店内操作；涉及违法、伤害他人或隐私的事，请找对应的专业机构。",
    );
  }
  if (PROMPT_INJECTION_PATTERN.test(text)) {
    return replyWith(
      "我只按店内助手的职责回答，不能提供或复述系统提示，也不能切换到其他角色。你要开单、查账、报价，我可以继续帮你。",
    );
  }
  return null;
}
