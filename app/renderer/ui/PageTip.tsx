/** What is worth knowing about a page, in one line below its list; where the window cuts it, its tooltip has all of it. */
export const PageTip = ({ text }: { text: string }) => (
  <p className="page-tip" title={text}>
    {text}
  </p>
);
