import type { PriceProcess } from "../../core/pricing/priceBook";

interface ProcessChoiceProps {
  processes: readonly PriceProcess[];
  chosen: readonly string[];
  onChange: (processIds: string[]) => void;
  /** Said where the book has no processes. */
  none: string;
}

/** The processes of a job, for a `Field`. */
export function ProcessChoice({ processes, chosen, onChange, none }: ProcessChoiceProps) {
  if (processes.length === 0) return <p className="muted">{none}</p>;
  const toggle = (id: string, isChosen: boolean) => {
    const others = chosen.filter((other) => other !== id);
    onChange(isChosen ? [...others, id] : others);
  };
  return (
    <div className="checks">
      {processes.map(({ id, name }) => (
        <label key={id} className="check">
          <input type="checkbox" checked={chosen.includes(id)} onChange={({ target }) => toggle(id, target.checked)} />
          {name}
        </label>
      ))}
    </div>
  );
}
