/** A chemistry editor out of sight, for conversions. Whoever makes one destroys it, also after a failure. */
import { type ChemistryKitEditor, createChemistryKitEditor } from './chemistry-kit.ts';

type TrackEvent = (event: { readonly event: string }) => void;

export class HiddenChemdrawEditor {
  private readonly host = document.createElement('div');
  private readonly trackEvent: TrackEvent | undefined;
  private loading: Promise<ChemistryKitEditor> | undefined;
  chemdraw: ChemistryKitEditor | null = null;

  constructor(trackEvent?: TrackEvent) {
    this.trackEvent = trackEvent;
    Object.assign(this.host.style, { position: 'fixed', left: '200vw', visibility: 'hidden' });
    document.body.append(this.host);
  }

  get isLoaded(): boolean {
    return !!this.chemdraw;
  }
  get isDestroyed(): boolean {
    return !this.host.isConnected;
  }

  /** The same object at every call. Each call counts as a use. */
  async load(): Promise<ChemistryKitEditor> {
    this.assertAlive();
    this.loading ??= createChemistryKitEditor(this.host);
    try {
      const chemdraw = await this.loading;
      this.assertAlive();
      this.chemdraw = chemdraw;
    } catch (error) {
      this.loading = undefined;
      throw error;
    }
    this.trackEvent?.({ event: 'V2.chemDrawHiddenEditorUsed' });
    return this.chemdraw;
  }

  destroy(): void {
    this.chemdraw = null;
    this.loading = undefined;
    this.host.remove();
  }

  private assertAlive(): void {
    if (this.isDestroyed) throw new Error('This instance of HiddenChemdrawEditor has already been destroyed.');
  }
}
