/** The buttons on the frame of one selected element: draw a link, add a flowchart step, edit its path or formula, delete its figure. */
import type { dia } from '@joint/core';
import shapes from 'virtual:icon-shapes';
import { wrapCell, type ElementCell, type LinkCell } from '../cells/cell.ts';
import type { CellModel } from '../cells/graph-models.ts';
import type { ElementView } from './element-view.ts';
import type { Direction, SheetPaper } from './sheet-paper.ts';
import { svgNode } from './svg-nodes.ts';
import { drawLink } from './widgets/draw-link.ts';

export function elementActions(element: ElementCell, view: ElementView, host: SheetPaper, editPath: () => void): HTMLElement[] {
  const { shapeData: shape, isLocked } = element;
  const actions: HTMLElement[] = isLocked ? [lockSign()] : [];
  if (shape.canConnectLinks) {
    const link = press('link-handle', 'Drag to draw a link', (event) =>
      drawLink(event, view as unknown as dia.ElementView, (model) => host.selectLink(wrapCell(model as CellModel) as LinkCell)),
    );
    link.classList.toggle('is-raised', shape.isFlowChartStencil);
    actions.push(link);
  }
  if (shape.isFlowChartStencil)
    for (const direction of Object.keys(stepButtons) as Direction[]) actions.push(stepButton(element, direction, host));
  if (element.isFigure) actions.push(button('delete-figure', 'Delete Figure', 'delete', () => host.fire('deleteFigure')));
  if (element.equationData)
    actions.push(button('edit-equation', 'Edit Equation', 'insertEquation', () => host.fire('editEquation', element)));
  else if (!isLocked && !element.isFigure && view.shape.editablePath) actions.push(button('edit-path', 'Edit Path', 'edit', editPath));
  return actions;
}

export function lockSign(): HTMLElement {
  const sign = Object.assign(document.createElement('div'), { className: 'lock-sign' });
  sign.append(icon('lock'));
  return sign;
}

/** With the names that screen readers tell the four apart by. */
const stepButtons = {
  north: 'Add a step above',
  east: 'Add a step on the right',
  south: 'Add a step below',
  west: 'Add a step on the left',
} as const satisfies Record<Direction, string>;

function stepButton(element: ElementCell, direction: Direction, host: SheetPaper) {
  const add = button('step-handle', stepButtons[direction], 'folded', () => host.fire('addLinkedFlowchartElement', element, direction));
  add.dataset['direction'] = direction;
  return add;
}

function button(className: string, label: string, name: string, action: () => void): HTMLElement {
  const made = Object.assign(document.createElement('button'), {
    type: 'button',
    className: `frame-button ${className}`,
    title: label,
    ariaLabel: label,
    tabIndex: -1,
  });
  made.append(icon(name));
  made.addEventListener('pointerdown', (event) => event.stopPropagation()); // the paper below would start a rubber band
  made.addEventListener('click', action);
  return made;
}

function press(className: string, title: string, action: (event: PointerEvent) => void): HTMLElement {
  const made = Object.assign(document.createElement('div'), { className, title });
  made.addEventListener('pointerdown', (event) => {
    event.stopPropagation();
    action(event);
  });
  return made;
}

const icon = (name: string): SVGElement =>
  svgNode('svg', { class: 'zq-icon is-small', viewBox: '0 0 16 16', 'aria-hidden': 'true' }, svgNode('path', { d: shapes[name]![16] }));
