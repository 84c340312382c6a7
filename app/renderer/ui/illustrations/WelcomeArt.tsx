import "./illustrations.css";

/** A leaf that stands on its stalk at 0 0, with its veins. */
function Leaf({ fill, transform }: { fill: string; transform: string }) {
  return (
    <g transform={transform}>
      <path d="M0 0C-44-26-58-88-18-152 30-118 44-52 0 0z" fill={`url(#${fill})`} />
      <path
        className="leaf-veins"
        d="M0 0C-2-50-8-102-17-146M-2-34C-14-42-26-54-33-68M-4-62C-16-70-27-83-33-98M-8-92C-17-99-25-109-29-121M-2-34C8-42 17-54 22-68M-4-62C6-70 13-82 16-96M-8-92C0-99 4-108 5-118"
      />
    </g>
  );
}

const GRADIENTS = [
  { id: "dashLeafShade", from: "#2f8f4a", to: "#14492b" },
  { id: "dashLeafLight", from: "#c3ecbf", to: "#5cb865" },
  { id: "dashLeafDark", from: "#6fc878", to: "#23733c" },
];

/** The leaves behind the welcome banner's text. They keep their colours in both themes, as the banner does. */
export function WelcomeArt() {
  return (
    <svg className="welcome-art" viewBox="0 0 300 240" fill="none" aria-hidden="true">
      {GRADIENTS.map(({ id, from, to }) => (
        <linearGradient key={id} id={id} x1="0.2" y1="0" x2="0.6" y2="1">
          <stop stopColor={from} />
          <stop offset="1" stopColor={to} />
        </linearGradient>
      ))}
      <circle cx="172" cy="120" r="112" stroke="#fff" strokeOpacity="0.1" />
      <circle cx="172" cy="120" r="84" stroke="#fff" strokeOpacity="0.14" />
      <ellipse cx="168" cy="226" rx="76" ry="8" fill="#0b2418" fillOpacity="0.35" />
      <path d="M166 226c2-22 2-38-2-58" stroke="#14492b" strokeWidth="5" strokeLinecap="round" />
      <Leaf fill="dashLeafShade" transform="translate(165 186) rotate(-46) scale(.86)" />
      <Leaf fill="dashLeafDark" transform="translate(166 196) rotate(58) scale(.92)" />
      <Leaf fill="dashLeafLight" transform="translate(164 178) rotate(10) scale(1.02)" />
      <circle cx="66" cy="62" r="5" fill="#c3ecbf" fillOpacity="0.7" />
      <circle cx="262" cy="46" r="3.5" fill="#fff" fillOpacity="0.6" />
    </svg>
  );
}
