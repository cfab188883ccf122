/** Writes findings into the document as comments, under the names of the checks or of the user. */
import type { Author } from '../common/author.ts';
import { captureException } from '../common/report.ts';
import { getValidationAuthor, validationAuthors } from '../claim-language/validation-authors.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { addEditorUsers } from '../editor/annotations/collaboration.ts';
import { commentMarkerName } from '../editor/marker-names.ts';
import type { ValidationProblem } from './validation-problem.ts';

/** Recognised again by the id alone. @public */
export const isValidationAuthor = ({ uuid }: Pick<Author, 'uuid'>): boolean => validationAuthors.some((author) => author.uuid === uuid);

/** Does one text per step and yields the share that is done; returns the findings that could not be written. */
export function* insertComments(
  { comments }: Pick<ServicesManager, 'comments'>,
  problems: readonly ValidationProblem[],
  useReviewerIdentities = true,
): Generator<number, readonly ValidationProblem[]> {
  const failed: ValidationProblem[] = [];
  let done = 0;
  for (const [text, ofText] of Map.groupBy(problems, ({ target }) => target.domContainer)) {
    if (text && useReviewerIdentities) addEditorUsers(text.editor, validationAuthors);
    // an undo would take the mark and leave the comment
    text?.enqueueChange({ isUndoable: false }, (writer) => {
      for (const problem of ofText)
        try {
          const range = problem.target.ckRange;
          if (!range) throw new Error('These words were changed');
          const guid = crypto.randomUUID();
          const thread = comments.createThread(guid, { path: problem.target.path! });
          thread.addComment(crypto.randomUUID(), toHtml(problem.content), {}, useReviewerIdentities ? authorOf(problem) : undefined);
          writer.addMarker(commentMarkerName(guid), { range, usingOperation: true, affectsData: true });
        } catch (error) {
          captureException(error);
          failed.push(problem);
        }
    });
    if (!text) failed.push(...ofText);
    done += ofText.length;
    yield done / problems.length;
  }
  return failed;
}

function authorOf({ key }: ValidationProblem): Author {
  const author = getValidationAuthor(key);
  if (!author) throw new Error(`Validation author not found for problem key '${key}'`);
  return author;
}

/** One paragraph for each line. */
function toHtml(content: string): string {
  return content
    .split('\n')
    .map((line) => {
      const paragraph = document.createElement('p');
      paragraph.textContent = line;
      return paragraph.outerHTML;
    })
    .join('');
}
