import { useMemo } from "react";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { addTags, toggleTag } from "../customerForm";
import { tagsOf } from "../customerList";

interface TagsFieldProps {
  tags: readonly string[];
  onChange: (tags: string[]) => void;
  /** The text in the box for new ones. */
  typed: string;
  onType: (typed: string) => void;
}

/** The tags in use to press on or off, and a box for new ones. */
export function TagsField({ tags, onChange, typed, onType }: TagsFieldProps) {
  const { customers } = useApp();
  const known = useMemo(() => tagsOf(customers), [customers]);
  const offered = [...new Set([...known, ...tags])];
  const isBlank = typed.trim() === "";

  const add = () => {
    const all = addTags(tags, typed);
    // Marks alone are no tag: the text stays to be mended.
    if (addTags([], typed).length === 0) return;
    onChange(all);
    onType("");
  };

  return (
    <Field className="w3" label="标签" hint="可多选；如「老客户」「急件」，点一下切换、输入后回车新建，列表可按标签筛">
      <div className="parts tags">
        {offered.length > 0 && (
          <div className="choices">
            {offered.map((tag) => {
              const isChosen = tags.includes(tag);
              return (
                <button
                  key={tag}
                  type="button"
                  className={isChosen ? "choice active" : "choice"}
                  aria-pressed={isChosen}
                  onClick={() => onChange(toggleTag(tags, tag))}
                >
                  {isChosen && "✓ "}
                  {tag}
                </button>
              );
            })}
          </div>
        )}
        <div className="new-tag">
          <input
            type="text"
            className="input"
            aria-label="新标签"
            placeholder="输入新标签，回车加入"
            value={typed}
            onChange={(event) => onType(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== "Enter" || event.nativeEvent.isComposing || isBlank) return;
              event.preventDefault();
              add();
            }}
          />
          <Button disabled={isBlank} onClick={add}>
            加入
          </Button>
        </div>
      </div>
    </Field>
  );
}
