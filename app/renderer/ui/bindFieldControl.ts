import { Children, cloneElement, Fragment, isValidElement, type ReactNode } from "react";

export interface FieldIds {
  control: string;
  /** Ids of the hint and of the error, with a blank between; empty when there is neither. */
  describedBy: string;
  invalid: boolean;
}

type Props = { id?: string; children?: ReactNode };

const CONTROLS = ["input", "select", "textarea"];

/**
 * Ties the first plain input, select or text area among the children to its label, hint and error.
 * Components are not entered: they label themselves. `controlId` is missing when nothing was found.
 */
export function bindFieldControl(children: ReactNode, ids: FieldIds): { children: ReactNode; controlId?: string } {
  let controlId: string | undefined;

  const bind = (node: ReactNode): ReactNode => {
    if (controlId !== undefined || !isValidElement<Props>(node)) return node;
    const { type, props } = node;
    if (typeof type !== "string" && type !== Fragment) return node;
    if (!CONTROLS.includes(type as string)) {
      if (props.children === undefined) return node;
      const bound = bindAll(props.children);
      return controlId === undefined ? node : cloneElement(node, undefined, bound);
    }
    controlId = props.id || ids.control;
    return cloneElement(node, {
      id: controlId,
      ...(ids.describedBy && { "aria-describedby": ids.describedBy }),
      ...(ids.invalid && { "aria-invalid": true }),
    });
  };
  const bindAll = (nodes: ReactNode) => (isValidElement(nodes) ? bind(nodes) : Children.map(nodes, bind));

  return { children: bindAll(children), controlId };
}
