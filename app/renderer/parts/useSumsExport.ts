import type { ShownSums } from "../core/figureRights";
import { useApp } from "../state/useApp";
import { readableSums, readsProfits } from "./ownFigures";

/** Exports what the user may read at this moment. Owners whose profits are covered are told what is missing. */
export function useSumsExport() {
  const { can, isOwner, toast } = useApp();
  return async (write: (sums: ShownSums) => Promise<boolean>): Promise<boolean> => {
    const sums = readableSums({ can, isOwner });
    const isCovered = readsProfits({ can, isOwner }) && !sums.profit;
    const isSaved = await write(sums);
    if (isSaved && isCovered) toast("毛利没有导出：先点一下被遮住的毛利、输入查看密码，再导出一次", "info");
    return isSaved;
  };
}
