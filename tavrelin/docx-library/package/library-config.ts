/** Settings of the Word library, one set for the whole program: where messages and errors go. */

export interface OoxmlLibraryConfig {
  logger: (message: string) => void;
  /** Throws unless another is set. */
  errorHandler: (error: unknown) => void;
  /** Reads a setting, and writes it when a value is given. */
  prop<Name extends 'logger' | 'errorHandler'>(name: Name, value?: OoxmlLibraryConfig[Name]): OoxmlLibraryConfig[Name];
  reset(): void;
  setDefaults(): void;
}

export const ooxmlLibraryConfig = {
  prop(name, value) {
    if (value) this[name] = value;
    return this[name];
  },
  reset() {
    this.setDefaults();
  },
  setDefaults() {
    this.logger = (message) => console.log(message);
    this.errorHandler = (error) => {
      throw error;
    };
  },
} as OoxmlLibraryConfig;
ooxmlLibraryConfig.setDefaults();
