/*
 * Shows the interface components on one page, outside the application's own pages. Sections are
 * gathered from the file tree when the module loads, then narrowed by the address and drawn below
 * a bar of links and switches. Theme, density and scale act on the whole document, while the state
 * in Gallery tells the switches what is chosen. The starting values are applied before the first
 * render, because the handlers run only on a change.
 */
import { type ComponentType, type ReactNode, useState } from "react";
import { createRoot } from "react-dom/client";
import { applyDensity, DENSITY_OPTIONS, type Density } from "../density";
import { hideNeedlessTips } from "../needlessTips";
import { pressEnterOnce } from "../pressEnterOnce";
import { SegmentedControl } from "../SegmentedControl";
import { applyUiScale, UI_SCALE_OPTIONS } from "../uiScale";
import "../styles.css";
import "./gallery.css";

// Every file in sections/ is one section: its name is the id, its `title` the heading, its component the content.
// Parts of pages show themselves too, from a NAME.gallery.tsx beside them.
const files = import.meta.glob<Record<string, ComponentType | string>>(["./sections/*.tsx", "../../**/*.gallery.tsx"], {
  eager: true,
});
const sections = Object.entries(files).flatMap(([path, file]) => {
  // Strips the folders and the ending: "./sections/charts.tsx" becomes "charts", and a
  // NAME.gallery.tsx becomes NAME. The id is also the React key and the anchor, so two files must
  // not end up with the same one.
  const id = path.replace(/^.*\/|(\.gallery)?\.tsx$/g, "");
  const Section = Object.values(file).find((value) => typeof value === "function");
  // A file that exports no function is left out, and one without a title is headed by its id.
  return Section ? [{ id, title: String(file.title ?? id), Section }] : [];
});

const THEMES = [
  { value: "light", label: "浅色" },
  { value: "dark", label: "深色" },
] as const;

// "?section=forms" shows that one alone.
const wanted = new URLSearchParams(location.search).get("section");
/**
 * The links above still list every section. While one is shown alone they lead to another one
 * alone, otherwise they jump within the page.
 */
const shownSections = sections.filter(({ id }) => !wanted || id === wanted);

function Gallery(): ReactNode {
  const [theme, setTheme] = useState<"light" | "dark">("light");
  const [density, setDensity] = useState<Density>("compact");
  const [scale, setScale] = useState("1");

  return (
    <>
      <header className="gallery-bar">
        <h1>界面组件</h1>
        <nav>
          {sections.map(({ id, title }) => (
            <a key={id} href={wanted ? `?section=${id}` : `#${id}`}>
              {title}
            </a>
          ))}
        </nav>
        <SegmentedControl
          value={theme}
          options={THEMES}
          onChange={(value) => {
            setTheme(value);
            document.documentElement.classList.toggle("theme-dark", value === "dark");
          }}
        />
        <SegmentedControl
          value={density}
          options={DENSITY_OPTIONS}
          onChange={(value) => {
            setDensity(value);
            // The setter above is this component's state, not the setDensity of density.ts, so the
            // choice is not kept on the device.
            applyDensity(value);
          }}
        />
        <SegmentedControl
          value={scale}
          options={UI_SCALE_OPTIONS.map(({ value, label }) => ({ value: String(value), label }))}
          onChange={(value) => {
            setScale(value);
            applyUiScale(Number(value));
          }}
        />
      </header>
      <main className="gallery">
        {shownSections.map(({ id, title, Section }) => (
          <section key={id} id={id}>
            <h2>{title}</h2>
            <Section />
          </section>
        ))}
      </main>
    </>
  );
}

// These two must match the initial states in Gallery, or the switches would show something other
// than what is in force.
applyUiScale(1);
applyDensity("compact");
hideNeedlessTips();
pressEnterOnce();
const root = document.getElementById("root");
if (root) createRoot(root).render(<Gallery />);
