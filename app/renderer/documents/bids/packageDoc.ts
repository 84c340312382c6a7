/*
 * Assembles a bid package into a list of pages made of plain blocks, which are data and not yet a
 * drawing. `buildBidPackageDoc` first makes sure that the needed certificate pictures are there,
 * then builds the body, and only then the contents, whose page numbers depend on the body and the
 * cover. Quotes and bidders are found through the package's slots, so slot order decides page
 * order. `buildQuotesDoc` uses the same quote page for quotes alone, without slots or options.
 */
import { chineseCapitalAmount, formatFixed } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import { CERT_KINDS, certKindLabel, slotLetter, slotSubject, UNNAMED_SUBJECT } from "../../core/bids/bidSubjects";
import type { BidCertificate, BidExportOptions, BidPackage, BidSubject } from "../../core/records/bids";
import type { ImageRecord } from "../../core/records/image";
import type { Quote } from "../../core/records/quote";
import type { Settings } from "../../core/records/settings";
import type { BidDoc, BidDocPage, BidTocEntry } from "./bidDoc";
import { facts, line, spacer, title, yuanEach } from "./blocks";
import { fileNamePart } from "./fileNames";

// A package's papers before they are drawn: cover, contents, quotes and certificates.

type CertPicture = Pick<ImageRecord, "url" | "width" | "height">;

/** By their ids. */
type CertPictures = Readonly<Record<string, CertPicture>>;

export interface BidPackageDocInput {
  pkg: BidPackage;
  subjects: readonly BidSubject[];
  /** As saved; those of other packages do no harm. */
  quotes: readonly Quote[];
  settings: Settings;
  /** The certificates' pictures, measured, with the watermark that the options ask for. */
  images: CertPictures;
  options: BidExportOptions;
  /** Of the package's contracts, in their order. */
  contractPages?: readonly BidDocPage[];
}

/** Everything that the options ask for. Fails when the picture of a certificate is not at hand. */
export function buildBidPackageDoc(input: BidPackageDocInput): BidDoc {
  const { pkg, subjects, settings, images, options, contractPages = [] } = input;
  // With certificates switched off the list is empty, which skips both the picture check and the
  // certificate pages. Slots whose subject cannot be found are dropped here, though their quotes
  // still print.
  const bidders = options.certs
    ? pkg.quotes.map((slot) => slotSubject(slot, subjects)).filter((each) => each !== undefined)
    : [];
  // Done before a page is built, so a missing picture stops the whole document instead of leaving
  // a gap in it.
  refuseMissingPictures(bidders, images);

  // This order is the order of the sheets: all quotes, then each bidder's certificates, then the
  // contracts.
  const body = [
    ...slotQuotes(pkg, input.quotes).map((quote) => buildQuotePage(quote, settings)),
    ...bidders.flatMap((subject) => buildCertPages(subject, images)),
    ...(options.contract ? contractPages : []),
  ];
  const cover = options.cover ? [buildCoverPage(pkg, subjects)] : [];
  // The 2 stands for the contents page itself plus counting from 1. With a cover the contents are
  // page 2 and the first body page is 3; without one it is 2. The numbers are used only when there
  // is a contents page, so it can be counted in every case.
  const entries = body.map(({ role, entry = "材料" }, index) => ({
    label: role === "cert" ? `${entry}（证照）` : entry,
    pageNo: cover.length + 2 + index,
  }));
  const contents = options.toc ? [buildTocPage(entries)] : [];
  // The pages must be joined in this order, or the numbers in the contents no longer match.
  return { filename: bidDocFilename({ pkg, options }), pages: [...cover, ...contents, ...body] };
}

export const buildQuotesDoc = (quotes: readonly Quote[], settings: Settings, filename: string): BidDoc => ({
  filename,
  pages: quotes.map((quote) => buildQuotePage(quote, settings)),
});

/** The saved quotes of a package, in the order of its slots. */
export const slotQuotes = ({ quotes: slots }: BidPackage, quotes: readonly Quote[]): Quote[] =>
  slots.map(({ quoteId }) => quotes.find(({ id }) => id === quoteId)).filter((quote) => quote !== undefined);

/** Without its ending. */
export function bidDocFilename({ pkg, options }: Pick<BidPackageDocInput, "pkg" | "options">): string {
  // Any one of cover, contents or certificates is enough for the name of a full package.
  const content = options.cover || options.toc || options.certs ? "完整包" : "三家报价";
  return `${fileNamePart(pkg.projectName) || "三方报价"}-${content}-${pkg.bidDate}`;
}

export const watermarkText = ({ exportOptions, projectName }: BidPackage): string =>
  trimmed(exportOptions?.watermarkText) || `仅供《${trimmed(projectName) || "本项目"}》比价使用，他用无效`;

const FINE_PRINT = { align: "center", size: 9, color: "#888888" } as const;

export function buildCoverPage(pkg: BidPackage, subjects: readonly BidSubject[]): BidDocPage {
  // Rows with a blank value are filtered out below, so a package with few details gets a shorter
  // list.
  const details = [
    { label: "包号", value: pkg.code },
    { label: "采购人", value: pkg.purchaserName },
    { label: "项目编号", value: pkg.projectNo },
    { label: "报价日期", value: pkg.bidDate },
  ];
  const bidders = pkg.quotes.map((slot, index) => {
    // The issuer stored in the slot stands in when the subject cannot be found, so the bidder
    // keeps its name on the cover.
    const named = slotSubject(slot, subjects) ?? slot.issuer;
    const name = trimmed(named?.name) || trimmed(named?.legalName) || UNNAMED_SUBJECT;
    // The letter comes from the slot's position and not from the subject, so it changes when slots
    // are reordered.
    return line(`${slotLetter(index)} · ${name}`, { size: 11, spaceAfterMm: 1 });
  });
  return {
    role: "cover",
    blocks: [
      spacer(40),
      title("三方报价材料", trimmed(pkg.projectName) || "未命名项目"),
      spacer(16),
      { type: "kv", rows: details.filter(({ value }) => trimmed(value) !== "") },
      spacer(8),
      line("报价单位", { bold: true, size: 11, spaceAfterMm: 2 }),
      ...bidders,
      spacer(28),
      line("本材料由一处汇总制作，报价以各单位盖章确认为准，仅供采购人比价使用。", FINE_PRINT),
      line(pkg.bidDate, FINE_PRINT),
    ],
  };
}

/**
 * The three widths add up to 180 mm, as do the six of the quote's table. The first column counts
 * the rows from 1 and is independent of the page number in the last.
 */
export const buildTocPage = (entries: readonly BidTocEntry[]): BidDocPage => ({
  role: "toc",
  entry: "目录",
  blocks: [
    title("目录"),
    spacer(6),
    {
      type: "table",
      columns: [
        { label: "序号", widthMm: 18, align: "center" },
        { label: "材料名称", widthMm: 132 },
        { label: "页码", widthMm: 30, align: "right" },
      ],
      rows: entries.map(({ label, pageNo }, index) => [String(index + 1), label, String(pageNo)]),
    },
  ],
});

/** The quote in plain form: the letterhead is the issuer's, and the shop's where the issuer lacks something. */
export function buildQuotePage(quote: Quote, settings: Pick<Settings, "storeName" | "address" | "phone">): BidDocPage {
  const { issuer, items, totalAmount } = quote;
  // Each part falls back on its own, and an empty text counts as missing. An issuer with a name
  // but no phone is therefore shown with the shop's phone.
  const name = issuer?.name || issuer?.legalName || settings.storeName;
  const phone = issuer?.phone || settings.phone;
  // Filtering before joining avoids a stray separator when the address or the phone is missing; if
  // both are, the line is left out below.
  const contact = [issuer?.address || settings.address, phone && `电话 ${phone}`].filter(Boolean).join("  ");
  // The bank has no fallback to the shop: without the issuer's bank name there is no such line.
  const bank = issuer?.bankName && `开户行及账号：${issuer.bankName} ${issuer.bankAccount}`;
  return {
    role: "quote",
    entry: quote.title,
    blocks: [
      title("报 价 单", quote.title),
      line(name, { bold: true, size: 12, spaceAfterMm: 1 }),
      ...(contact ? [line(contact, { size: 9, spaceAfterMm: 1 })] : []),
      ...(bank ? [line(bank, { size: 9, spaceAfterMm: 2 })] : []),
      facts(
        ["客户名称", quote.customerName],
        ["报价单号", quote.code],
        ["报价日期", quote.date],
        ["有效期至", quote.validUntil],
      ),
      spacer(3),
      {
        type: "table",
        columns: [
          { label: "项目", widthMm: 52 },
          { label: "规格 / 工艺", widthMm: 52 },
          { label: "单位", widthMm: 16, align: "center" },
          { label: "数量", widthMm: 20, align: "right" },
          { label: "单价", widthMm: 20, align: "right" },
          { label: "金额", widthMm: 20, align: "right" },
        ],
        rows: items.map((item) => [
          item.name,
          item.spec,
          item.unit,
          String(item.qty),
          yuanEach(item.price),
          formatFixed(item.amount),
        ]),
      },
      line(`合计（小写）：¥${formatFixed(totalAmount)}\u3000`, {
        align: "right",
        bold: true,
        size: 11,
        spaceAfterMm: 1,
      }),
      line(`合计（大写）：${chineseCapitalAmount(totalAmount)}`, { align: "right", size: 10, spaceAfterMm: 3 }),
      ...(quote.terms ? [line(`说明：${quote.terms}`, { size: 9, spaceAfterMm: 2 })] : []),
      spacer(12),
      line(`报价单位（盖章）：${name}`, { align: "right", size: 10, spaceAfterMm: 1 }),
      line(`日期：${quote.date}`, { align: "right", size: 10 }),
    ],
  };
}

const kindPlace = ({ kind }: BidCertificate) => {
  const place = CERT_KINDS.findIndex((each) => each.kind === kind);
  // A kind that is not in `CERT_KINDS` sorts after all known ones. Certificates of the same kind
  // keep their stored order, because the sort is stable.
  return place < 0 ? CERT_KINDS.length : place;
};

/** One page for each certificate with a picture. */
export const buildCertPages = (subject: BidSubject, images: CertPictures): BidDocPage[] =>
  [...subject.certs]
    .sort((a, b) => kindPlace(a) - kindPlace(b))
    .flatMap((cert) => {
      const image = images[cert.imageId];
      // Within a full package only certificates without an `imageId` are skipped here, since
      // missing pictures have already been refused. A direct caller gets no such check, and a
      // certificate whose picture is absent is then silently left out.
      return cert.imageId && image ? [buildCertPage(subject, cert, image)] : [];
    });

export function buildCertPage(
  { legalName, name }: BidSubject,
  { kind, no, validTo, issuedBy }: BidCertificate,
  { url, width, height }: CertPicture,
): BidDocPage {
  // The legal name comes first here, while the cover prefers the plain name.
  const owner = trimmed(legalName) || trimmed(name);
  return {
    role: "cert",
    entry: owner,
    blocks: [
      title("资质材料", owner),
      spacer(2),
      facts(["材料名称", certKindLabel(kind)], ["证号", no], ["有效期至", validTo], ["发证机关", issuedBy]),
      spacer(4),
      { type: "image", dataUrl: url, ...fitCertImage(width, height) },
    ],
  };
}

/**
 * The box in millimetres that a picture may fill; `fitCertImage` keeps within both sides.
 */
const CERT_WIDTH_MM = 180;
const CERT_HEIGHT_MM = 240;

/** The size at which a picture of so many pixels fills its place on the sheet, in its own proportions. */
export function fitCertImage(width: number, height: number): { widthMm: number; heightMm: number } {
  // Without both measures there is no proportion to keep, and dividing by zero would give an
  // endless scale, so a fixed 4:3 size is used.
  if (!width || !height) return { widthMm: 160, heightMm: 120 };
  // The smaller scale makes the picture fit both ways. For 1240 × 1754 pixels, 180 / 1240 is about
  // 0.145 and 240 / 1754 about 0.137, so the height decides and the result is 169.7 × 240 mm.
  // Small pictures are enlarged by the same rule: 90 × 60 pixels become 180 × 120 mm.
  const scale = Math.min(CERT_WIDTH_MM / width, CERT_HEIGHT_MM / height);
  const tenths = (mm: number) => Math.round(mm * 10) / 10;
  return { widthMm: tenths(width * scale), heightMm: tenths(height * scale) };
}

/** A tender without its licence is thrown out: better no papers than papers that lack one. */
function refuseMissingPictures(subjects: readonly BidSubject[], images: CertPictures): void {
  // Collects every missing picture before failing, so that one message names them all. A
  // certificate without an `imageId` was never given a picture and does not count as missing.
  const missing = subjects.flatMap((subject) =>
    subject.certs
      .filter(({ imageId }) => imageId && !images[imageId])
      .map(
        ({ kind }) =>
          `${trimmed(subject.name) || trimmed(subject.legalName) || UNNAMED_SUBJECT}的${certKindLabel(kind)}`,
      ),
  );
  if (missing.length > 0)
    throw new Error(`取不到证照图片：${missing.join("、")}。请检查网络后重试，或到投标主体里重新上传`);
}
