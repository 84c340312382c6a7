/** A text in which two stars at each end make a piece bold. */
export const BoldText = ({ text }: { text: string }) =>
  text.split(/\*\*([^*]+)\*\*/).map((piece, index) => (index % 2 === 1 ? <b key={index}>{piece}</b> : piece));
