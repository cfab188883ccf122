/** While the system's keychain is locked, the user is asked to open it: else the sign-in and all API keys would seem to be gone. */
import type { Desktop } from '../runtime/desktop.ts';
import { KeychainError } from '../runtime/secrets.ts';

type Answer = 'again' | 'renew' | 'cancel';
const ANSWERS: readonly Answer[] = ['again', 'renew', 'cancel'];

/** Runs what needs the keychain, and runs it again once that is open. */
export function openKeychain(desktop: Pick<Desktop, 'secrets' | 'showMessageBox'>) {
  /** Several pages may need it at once. */
  let question: Promise<Answer> | undefined;
  const ask = async (): Promise<Answer> => {
    const answer = await desktop.showMessageBox({
      type: 'warning',
      title: 'Keychain Locked',
      message: 'The keychain of your system protects your sign-in and your API keys. It is locked, or does not answer.',
      detail: 'Please unlock it and try again. You can also continue without it, but then have to sign in and enter your API keys anew.',
      buttons: ['Try Again', 'Continue Without It', 'Cancel'],
      defaultId: 0,
      cancelId: 2,
    });
    if (ANSWERS[answer] === 'renew') await desktop.secrets.renewKey();
    return ANSWERS[answer]!;
  };
  return async <Result>(action: () => Promise<Result>): Promise<Result> => {
    for (;;) {
      try {
        return await action();
      } catch (error) {
        if (!(error instanceof KeychainError)) throw error;
        question ??= ask().finally(() => (question = undefined));
        if ((await question) === 'cancel') throw error;
      }
    }
  };
}
