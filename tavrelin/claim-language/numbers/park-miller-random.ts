/** The minimal standard random generator of Park and Miller. The same seed gives the same numbers, on every machine. */

const MODULUS = 2147483647;
const MULTIPLIER = 16807;
// Schrage's method: no product leaves the exact range
const QUOTIENT = 127773;
const REMAINDER = 2836;

export class ParkMillerRandom {
  readonly initialSeed: number;
  seed = 0;

  constructor(seed: number) {
    this.initialSeed = seed;
    this.setSeed(seed);
  }

  setSeed(seed: number): void {
    this.seed = seed % MODULUS;
    if (this.seed <= 0) this.seed += MODULUS - 1;
  }
  reset(): void {
    this.setSeed(this.initialSeed);
  }

  /** Between 0 and 1, both excluded. */
  next(): number {
    const high = Math.floor(this.seed / QUOTIENT);
    const low = this.seed % QUOTIENT;
    const product = MULTIPLIER * low - REMAINDER * high;
    this.seed = product > 0 ? product : product + MODULUS;
    return this.seed / MODULUS;
  }
}
