/** Changes content that belongs to no document. The model of an editor would ask each of its markers and plugins about every step. */
import { Model, type ModelWriter } from 'ckeditor5';

const model = new Model();

export const changeCopy = <Result>(change: (writer: ModelWriter) => Result): Result => model.change(change);
