/*
 * Saves the package on the page, then writes it out as PDF or Word: the three quotes, the full
 * package or one contract. The returned methods share one path: `run` admits one action at a time,
 * `store` saves, a writer makes the file, and a last step tells the user the number of pages. The
 * papers are built from what was stored, not from the form. The quotes PDF and both forms of the
 * full package also mark the package as exported.
 */
import { getCertificateImages } from "../../../../cloud/imageLibrary";
import { messageOf } from "../../../../core/basics/texts";
import { slotSubject } from "../../../../core/bids/bidSubjects";
import type { BidContract, BidExportOptions, BidPackage, BidSubject } from "../../../../core/records/bids";
import { type BidContractInput, buildContractPages } from "../../../../documents/bids/contractPages";
import { contractQuote, contractSubject, contractTitle, packageContracts } from "../../../../documents/bids/contracts";
import { resolveExportOptions } from "../../../../documents/bids/options";
import { type BidPackageDocInput, watermarkText } from "../../../../documents/bids/packageDoc";
import { exportBidPackagePdf, exportContractPdf } from "../../../../documents/bids/pdf";
import { withWatermark } from "../../../../documents/bids/watermark";
import { exportBidPackageDocx, exportBidQuotesDocx, exportContractDocx } from "../../../../documents/bids/word";
import { useApp } from "../../../../state/useApp";
import type { SavedPackage } from "../packageWriter";
import { drawSlotQuote, exportThreeQuotesPdf, threeQuotesFileName } from "./threeQuotesPdf";
import type { PackageAction, PackageSaving } from "./useSavePackage";

/** Every way to make papers of the package. Each saves it first, and says "exported" only once there is a file. */
export function usePackageExports({ run, store, writer }: PackageSaving, onExported: (pkg: BidPackage) => void) {
  const { bidSubjects, customers, settings, recordAssistantAudit, toast } = useApp();

  /** `write` gives the number of pages, or null when the user chose not to save the file. */
  const exportSaved = (
    action: PackageAction,
    write: (saved: SavedPackage) => Promise<number | null>,
    done: (pages: number, pkg: BidPackage) => unknown,
  ) =>
    run(
      action,
      async () => {
        // `store` gives nothing when a mistake, a write block or the user's refusal stopped the
        // save. The export then ends without an error, and no file is begun.
        const saved = await store();
        const pages = saved && (await write(saved));
        // Null pages skip the last step, and so would 0. The package stays saved all the same.
        if (saved && pages) await done(pages, saved.pkg);
      },
      (message) => `导出失败：${message}`,
    );

  /** The file lies on the disk whether or not the ledger could note it. */
  const markExported = async () => {
    // Caught here, because an error passed on would reach `run` and be told as a failed export
    // although the file exists. `onExported` comes after the mark, so it is not called when the
    // mark fails.
    try {
      await writer.markExported();
      onExported(writer.stored());
    } catch (error) {
      toast(`文件已导出，但没能记为「已导出」：${messageOf(error)}`, "error");
    }
  };
  const log = ({ id, projectName, code }: BidPackage, what: string, pages: number) =>
    recordAssistantAudit({
      summary: `导出${what}（${pages} 页）：${projectName || code}`,
      entityId: id,
      entityLabel: "三方报价包",
    });

  // Package and quotes are the saved ones; subjects and customers are those of the render that
  // started the export.
  const contractInput = ({ pkg, quotes }: SavedPackage, contract: BidContract): BidContractInput => ({
    pkg,
    contract,
    subject: contractSubject(pkg, contract, bidSubjects),
    quote: contractQuote(pkg, contract, quotes),
    customers,
  });

  const packageInput = async (saved: SavedPackage): Promise<BidPackageDocInput> => {
    const { pkg, quotes } = saved;
    const options = resolveExportOptions(pkg);
    // With contracts switched off the list is empty, and `flatMap` below gives no contract pages.
    // Otherwise the pages follow one another in the order of `packageContracts`.
    const contracts = options.contract ? packageContracts(pkg) : [];
    // Pictures are fetched only when certificates are wanted. A fetch that fails ends the export
    // before the file is begun, since the writer waits for this input.
    return {
      ...{ pkg, quotes, settings, options },
      subjects: bidSubjects,
      images: options.certs ? await certificatePictures(pkg, bidSubjects, options) : {},
      contractPages: contracts.flatMap((contract) => buildContractPages(contractInput(saved, contract))),
    };
  };

  const exportPackage = (
    action: PackageAction,
    label: string,
    write: (all: BidPackageDocInput) => Promise<number | null>,
  ) =>
    exportSaved(
      action,
      async (saved) => write(await packageInput(saved)),
      async (pages, pkg) => {
        // Told and logged before the mark, so that a mark that fails takes away neither.
        toast(`${label} 已导出（${pages} 页）`);
        log(pkg, `三方报价${label}`, pages);
        await markExported();
      },
    );

  // Logs the export but does not call `markExported`: a single contract leaves the package's
  // status as the save set it.
  const exportContract = (
    action: PackageAction,
    format: "PDF" | "Word",
    contract: BidContract,
    write: (input: BidContractInput) => Promise<number | null>,
  ) =>
    exportSaved(
      action,
      (saved) => write(contractInput(saved, contract)),
      (pages, pkg) => {
        toast(`合同 ${format} 已导出（${pages} 页）`);
        log(pkg, `${contractTitle(pkg, contract)} ${format}`, pages);
      },
    );

  return {
    quotesPdf: () =>
      exportSaved(
        "quotesPdf",
        ({ pkg, quotes }) => exportThreeQuotesPdf({ quotes, settings, filename: threeQuotesFileName(pkg) }),
        async (pages) => {
          toast(`三家报价 PDF 已导出（${pages} 页）`);
          await markExported();
        },
      ),
    quotesWord: () =>
      exportSaved(
        "quotesWord",
        ({ pkg, quotes }) => exportBidQuotesDocx({ quotes, settings, filename: threeQuotesFileName(pkg) }),
        (pages) => toast(`三家报价 Word 已导出（${pages} 页）`),
      ),
    packagePdf: () =>
      exportPackage("packagePdf", "完整包 PDF", (all) =>
        exportBidPackagePdf({ ...all, drawQuote: drawSlotQuote(settings) }),
      ),
    packageWord: () => exportPackage("packageWord", "完整包 Word", exportBidPackageDocx),
    contractPdf: (contract: BidContract) => exportContract("contractPdf", "PDF", contract, exportContractPdf),
    contractWord: (contract: BidContract) => exportContract("contractWord", "Word", contract, exportContractDocx),
  };
}

export type PackageExports = ReturnType<typeof usePackageExports>;

/** Of the package's own firms only: each picture that is missing here is fetched from the service. */
async function certificatePictures(
  pkg: BidPackage,
  subjects: readonly BidSubject[],
  { watermark }: Pick<BidExportOptions, "watermark">,
) {
  // The certificates of all slots go into one request. A slot whose firm is not found in the
  // library adds none instead of failing.
  const pictures = await getCertificateImages(pkg.quotes.flatMap((slot) => slotSubject(slot, subjects)?.certs ?? []));
  return watermark ? withWatermark(pictures, watermarkText(pkg)) : pictures;
}
