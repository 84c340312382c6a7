// Serves one of the tests' pages to be tried by hand:
//   npx tsx tests/support/tryPage.ts tests/readers/page
import { forProduction } from "./production";
import { servePage } from "./servePage";

const [folder] = process.argv.slice(2);
if (!folder) throw new Error("Name the page's folder, for example tests/readers/page");
console.log((await forProduction(() => servePage(folder))).url);
