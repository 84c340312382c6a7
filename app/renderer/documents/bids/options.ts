/*
 * Completes a package's stored export and print options, then derives from the print options the
 * capture settings, a one-line summary and a list of tips. The functions for printing expect
 * options that `resolvePrintOptions` has completed, so call that first. Nothing is written back to
 * the package.
 */
import { trimmed } from "../../core/basics/texts";
import type { BidExportOptions, BidPackage, BidPrintOptions } from "../../core/records/bids";
import type { PdfPagesOptions } from "../exportPdf";
import { packageContracts } from "./contracts";

// What a package's papers hold, and how they are printed.

/** As stored, and whole: everything is on unless it was switched off. */
export function resolveExportOptions(pkg: BidPackage): BidExportOptions {
  // A missing field is undefined, not false, and so counts as on below. `contract` differs: unless
  // stored, it is on only if the package has contracts, and a stored false is respected.
  const { cover, toc, certs, watermark, watermarkText, contract } = pkg.exportOptions ?? {};
  return {
    cover: cover !== false,
    toc: toc !== false,
    certs: certs !== false,
    watermark: watermark !== false,
    watermarkText: trimmed(watermarkText),
    contract: contract ?? packageContracts(pkg).length > 0,
  };
}

export function resolvePrintOptions({ printOptions = {} }: Pick<BidPackage, "printOptions">): BidPrintOptions {
  // Values other than "mono" and "high" fall back to colour and standard quality. Page numbers are
  // on unless stored as false, while duplex and binding need a stored true.
  const { color, quality, numberPages, duplex, binding } = printOptions;
  return {
    color: color === "mono" ? "mono" : "color",
    quality: quality === "high" ? "high" : "standard",
    numberPages: numberPages !== false,
    duplex: duplex === true,
    binding: binding === true,
  };
}

export const pdfCaptureOptions = ({ color, quality }: BidPrintOptions): PdfPagesOptions => ({
  mono: color === "mono",
  scale: quality === "high" ? 3 : 2,
});

export function printOptionsSummary({ color, quality, numberPages, duplex, binding }: BidPrintOptions): string {
  const parts = [
    "A4 竖版、100% 比例",
    color === "mono" ? "黑白打印（去底色、纯黑字）" : "彩色打印",
    quality === "high" ? "高清位图" : "标准位图",
    numberPages ? "右下角带页码" : "不带页码",
    duplex ? "双面打印" : "单面打印",
    binding && "需要装订（左装订，留 1cm 装订边）",
  ];
  // Without binding its part is false, and the filter drops it before joining.
  return parts.filter(Boolean).join(" · ");
}

/** What to mind with these options, when the package holds certificates or contracts. */
export function printOptionTips(options: BidPrintOptions, hasCerts: boolean, hasContracts: boolean): string[] {
  const isMono = options.color === "mono";
  const tips: readonly [applies: boolean, tip: string][] = [
    [isMono && hasCerts, "黑白打印时证照会转灰：盖章扫描件的清晰度会下降，证照页多的话建议彩色打印"],
    [isMono, "黑白模式已去掉页面底色，正文纯黑，打印更干净"],
    [!options.numberPages, "没开页码：装订后客户翻页不好对，建议打开"],
    [hasContracts, "合同要签字盖章：打印后先核对甲乙方名称、金额与落款位置"],
    [options.binding, "装订提示：左装订，首页不要贴标签遮挡合同编号"],
  ];
  // Several tips can apply at once, and they keep the order of the list: mono with certificates
  // gives the first two.
  return tips.filter(([applies]) => applies).map(([, tip]) => tip);
}
