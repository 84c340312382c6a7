import type { Product } from "../../core/records/product";
import { compactText } from "./matchText";

// One article comes in kinds that differ in price. A line that names another kind than the product does is not sure.

const VARIANT_WORDS =
  /(?<![a-z\d])[ab][0-5](?!\d)|\d+g(?![a-z])|\d+mm|双面|异形|雕刻|加长|裱|uv|空白|kt板|雪弗板|背胶|相纸|车贴|写真布|软膜|铜版纸|卡纸|珠光纸|激光纸|封皮纸|精装|彩色|黑白|蓝图|白图|彩图|横[版板]|竖[版板]|户内|户外|不带内容/g;

const textOf = ({ name, spec }: Pick<Product, "name" | "spec">) => compactText(`${name} ${spec}`);

/** The words of a line that tell one kind from another. */
export const variantsOf = (line: string): string[] => [...new Set(compactText(line).match(VARIANT_WORDS))];

export const countVariants = (variants: readonly string[], product: Product) => {
  const text = textOf(product);
  return variants.filter((word) => text.includes(word)).length;
};

/** Whether the line names a kind that this product is not, and that another of its category is. */
export function isOtherVariant(variants: readonly string[], product: Product, products: readonly Product[]): boolean {
  const text = textOf(product);
  const others = variants.filter((word) => !text.includes(word));
  if (others.length === 0) return false;
  const siblings = products.filter(({ active, category }) => active !== false && category === product.category);
  return siblings.some((sibling) => countVariants(others, sibling) > 0);
}
