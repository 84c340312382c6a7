import { hasPrivacyPin } from "../../ui/privacy";
import type { Asker } from "./askOptions";

type Known = Pick<Asker, "user" | "areProfitsMasked">;

const isOwner = ({ user }: Known) => user?.role === "owner";

/** Whether profits stay covered. Without a password a click of the owner uncovers them, and so does their question. */
export const areProfitsCovered = (asker: Known) => asker.areProfitsMasked && (!isOwner(asker) || hasPrivacyPin());

const HOW_TO_UNCOVER = "毛利现在是隐藏的。请先在页面上点一下被遮住的金额、输入查看密码，再回来问一次。";

/** For staff who hold the right: asking the owner for it would lead nowhere. */
export const ONLY_FOR_OWNERS = "毛利和净利润在这台电脑上是隐藏的，只有店主能查看。";

/** What the owner has to do first; nothing for those who cannot uncover profits, or need not. */
export const howToUncover = (asker: Known) => (isOwner(asker) && areProfitsCovered(asker) ? HOW_TO_UNCOVER : undefined);
