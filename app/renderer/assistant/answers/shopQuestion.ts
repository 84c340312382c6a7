import type { PageKey } from "../../core/pageTitles";
import type { Sentence } from "../../core/reading/readSentence";
import type { AiRequest } from "./aiAnswers";
import type { Asker, AskOptions, QueryData } from "./askOptions";

/** A question with all that an answer may need. */
export interface Question {
  text: string;
  openPage: PageKey | "";
  /** What every request to the service carries. */
  request: AiRequest;
}

/** A question of somebody whose rights and records are known. */
export interface ShopQuestion extends Question {
  /** The text in pieces, read with all names of the shop: nobody has to read it again. */
  sentence: Sentence;
  options: AskOptions;
  data: QueryData;
  asker: Asker;
}
