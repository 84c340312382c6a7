/*
 * Turns a photograph and a question into a reply that carries an estimate card. analyzeSignPhoto
 * lets lookAt fetch the service's view or, failing that, an empty analysis with a note, and then
 * words the answer from whichever it got. A failed request therefore still leads to a card to fill
 * in; a cancelled one is meant to end as an error.
 */
import { describeAiFailure } from "../../../cloud/ai/aiFailure";
import { askAiSignageEstimate } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import { throwIfAborted } from "../../../core/basics/abort";
import { todayWithWeekday } from "../../../core/basics/dates";
import { compressForVision } from "../../../extract/visionPicture";
import type { AssistantReply } from "../../answers/assistantReply";
import type { SignageAnalysis } from "../../answers/signRecords";
import { wasSent } from "../files/wasSent";
import { emptySignAnalysis, readSignAnalysis } from "./signAnalysis";
import { estimateInputsFromAnalysis, estimateSignPrice } from "./signEstimate";
import { SIGN_TYPE_LABELS } from "./signTables";

// A photograph of a shop's front becomes the card of an estimate.

const WANTS_ITS_WORDS = /文字|内容|写的|写了|(?<!纪)念|识别一下|翻译|上面写|什么意思/;
const SIGN_WORDS = /门头|店招|招牌|广告牌|发光字|灯箱|形象墙|背景墙|门面/;
/**
 * Looked for in the file's name, so a picture called "storefront.jpg" counts even when the
 * question names no sign.
 */
const SIGN_FILE = /门头|招牌|signage|signboard|storefront/i;

/** Whether a picture is sent to learn what such a sign would cost. */
export const isSignPhotoRequest = (question: string, fileName = "") =>
  !WANTS_ITS_WORDS.test(question) && (SIGN_WORDS.test(question) || SIGN_FILE.test(fileName));

const BY_SIZES = "先按尺寸问答估价。";

/** Why the service has not looked at the photograph. */
export const signFallbackNote = (error: unknown) =>
  describeAiFailure(
    error,
    {
      local: `本地版不联网，${BY_SIZES}`,
      offline: `连不上服务器，${BY_SIZES}`,
      disabled: `门头看图估价还没在服务端开启，${BY_SIZES}`,
      exhausted: `助手今天的额度用完了，${BY_SIZES}`,
      down: `视觉模型暂时不可用，${BY_SIZES}`,
      outdated: `服务端还是旧版，${BY_SIZES}`,
      fault: `门头识别没成功，${BY_SIZES}`,
    },
    (message) => `门头识别没成功（${message}），${BY_SIZES}`,
  );

export interface SignPhotoOptions {
  onProgress?: (text: string) => void;
  signal?: AbortSignal;
  /** The user has said nothing of the picture: it stays on this computer. */
  staysHere?: boolean;
}

interface SeenSign {
  signage: SignageAnalysis;
  /** Why the service has not described it. */
  note?: string;
  isSent: boolean;
}

async function lookAt(
  picture: File,
  question: string,
  { onProgress, signal, staysHere }: SignPhotoOptions,
): Promise<SeenSign> {
  // Returns before the picture is compressed or any request is made, which is what keeps it on
  // this computer.
  if (staysHere) return { signage: emptySignAnalysis(), note: `图片没有上传，${BY_SIZES}`, isSent: false };
  try {
    onProgress?.("正在压缩图片（原图不出本机）…");
    const image = await compressForVision(picture, { signal });
    onProgress?.("正在识别门头材质与工艺…");
    const body = { image, question, today: todayWithWeekday(), deviceTag: getDeviceTag() };
    return { signage: readSignAnalysis(await askAiSignageEstimate(body, { signal })), isSent: true };
  } catch (error) {
    // Has to come before the fallback, or a cancelled request would be answered with an empty
    // card.
    throwIfAborted(signal);
    // A request can fail after the picture has left, so the error is asked whether it was sent.
    // The reply's sentence on the picture's use depends on it.
    return { signage: emptySignAnalysis(), note: signFallbackNote(error), isSent: wasSent(error) };
  }
}

function describe(signage: SignageAnalysis): string[] {
  const { summary, signType, confidence, isRendering, questions } = signage;
  // Called without products or region, because only the list of missing sizes is used here.
  const { missing } = estimateSignPrice(estimateInputsFromAnalysis(signage));
  const percent = Math.round(confidence * 100);
  // The sentence below sets its own full stop, so one at the summary's end is cut off first. An
  // empty summary gives way to the label of the sign's type.
  const seen = summary.replace(/[。.]$/, "") || SIGN_TYPE_LABELS[signType];
  return [
    `识别到：${seen}${percent > 0 ? `（把握约 ${percent}%）` : ""}。`,
    isRendering ? "这张是效果图：材质与安装条件只能按图推测，实际以现场为准。" : "",
    questions.length + missing.length > 0
      ? "还差几个关键尺寸，卡片里补一下就能算价。"
      : "尺寸看起来够了，卡片里已按本店价目 + 行情区间算出范围。",
  ];
}

export async function analyzeSignPhoto(
  picture: File,
  question: string,
  options: SignPhotoOptions = {},
): Promise<AssistantReply> {
  const asked = question.trim() || "帮我看看这个门头怎么做、多少钱";
  const { signage, note = "", isSent } = await lookAt(picture, asked, options);
  // A view from the service's cache is described like a fresh one; only "local" leads to the note
  // and the request for sizes.
  const known =
    signage.source === "local"
      ? [note, "下方估价卡里补上门头宽高、字高与字数，就能按本店价目 + 行情区间算出范围。"]
      : describe(signage);
  const promise = isSent ? "图片只用于本次识别，服务端不保存；" : "";
  const parts = [...known, `${promise}估价为参考，以现场测量与选材为准。`];
  return {
    answer: parts.filter(Boolean).join(" "),
    route: "",
    hint: "",
    followups: ["门头宽 6 米、高 1.2 米，字高 60 厘米，共 9 个字", "这个门头用什么字更便宜"],
    source: signage.source,
    ...(note && { note }),
    signage,
  };
}
