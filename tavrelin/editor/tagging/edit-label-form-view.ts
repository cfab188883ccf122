/** A small form that asks for one name, as balloons show it. */
import {
  ButtonView,
  createLabeledInputText,
  LabeledFieldView,
  submitHandler,
  View,
  type InputTextView,
  type Locale,
  type ViewCollection,
} from 'ckeditor5';
import { drawIcon } from '../ui/icon-button-view.ts';

export interface NameFormOptions {
  readonly fieldLabel: string;
  readonly value?: string;
  /** Stands in front of the field, such as a part's number. */
  readonly prefix?: string;
  readonly allowsEmpty?: boolean;
}

/** Fires "submit", "delete" and "cancel". */
export class EditLabelFormView extends View<HTMLFormElement> {
  private readonly field: LabeledFieldView<InputTextView>;

  constructor(locale: Locale, { fieldLabel, value = '', prefix = '', allowsEmpty = false }: NameFormOptions) {
    super(locale);
    this.field = new LabeledFieldView(locale, createLabeledInputText);
    this.field.label = fieldLabel;
    this.field.fieldView.value = value;
    const save = new ButtonView(locale);
    save.set({ label: 'Save', withText: true, type: 'submit', class: 'ck-button-action' });
    const remove = new ButtonView(locale);
    remove.set({ label: 'Delete', tooltip: true, icon: drawIcon('delete') });
    remove.delegate('execute').to(this, 'delete');
    const cancel = new ButtonView(locale);
    cancel.set({ label: 'X', ariaLabel: 'Close', withText: true });
    cancel.delegate('execute').to(this, 'cancel');

    const buttons = new View(locale);
    buttons.setTemplate({
      tag: 'div',
      attributes: { class: 'edit-label-form-buttons' },
      children: [save, remove, cancel],
    });
    const check = () => {
      const isEmpty = !allowsEmpty && !this.value;
      this.field.errorText = isEmpty ? "Label field can't be blank" : null;
      buttons.element!.classList.toggle('edit-label-form-button-wrapper-empty', isEmpty);
      save.isEnabled = !isEmpty;
    };
    this.field.fieldView.on('input', check);

    const before = new View(locale);
    before.setTemplate({ tag: 'span', attributes: { class: 'pre-input-text' }, children: prefix ? [{ text: prefix }] : [] });
    this.setTemplate({
      tag: 'form',
      attributes: { class: 'edit-label-name-form', tabindex: '-1' },
      children: [before, this.field, buttons] as unknown as ViewCollection,
    });
  }

  get value(): string {
    return this.field.fieldView.element?.value.trim() ?? '';
  }

  override render(): void {
    super.render();
    submitHandler({ view: this });
    this.element!.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      this.fire('cancel');
    });
  }

  focus(): void {
    this.field.fieldView.select();
    this.field.fieldView.focus();
  }
}
