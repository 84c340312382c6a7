import { useState } from "react";
import { formatPrice } from "../../../core/basics/numbers";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Notice } from "../../../ui/Notice";
import { findNewPrices } from "./customers";
import { changeLine, type OrderForm } from "./orderForm";
import type { OrderEntry } from "./useOrderEntry";

/** Tells of prices that somebody has changed since the order was begun. The lines keep theirs until the user decides. */
export function PriceNews({ entry: { form, change } }: { entry: OrderEntry }) {
  const { products, customers } = useApp();
  const now = { orderId: form.orderId, products, customers };
  const [seen, setSeen] = useState(now);
  if (seen.orderId !== form.orderId) setSeen(now);
  const news = findNewPrices(form, seen, now);
  const [first] = news;
  if (!first) return null;

  const takeOver = () =>
    change(({ usualPrices: _, ...current }) =>
      news.reduce<OrderForm>((changed, { line, price }) => changeLine(changed, line, { price }), current),
    );
  const leave = () => {
    setSeen(now);
    change(({ usualPrices: _, ...current }) => current);
  };
  const others = news.length > 1 ? `等 ${news.length} 项` : "";
  return (
    <Notice
      tone="warn"
      actions={
        <>
          <Button small onClick={takeOver}>
            改成新价
          </Button>
          <Button small onClick={leave}>
            不改
          </Button>
        </>
      }
    >
      {`「${first.name}」${others}刚改了价：现在 ${formatPrice(first.price)}，这张单还是 ${formatPrice(first.was)}。`}
    </Notice>
  );
}
