/** Breeds better and better candidates out of a first population. All chance comes from the caller's generator. */

export interface GeneticSearch<Candidate> {
  readonly random: () => number;
  readonly mutate: (candidate: Candidate) => Candidate;
  readonly crossover: (one: Candidate, other: Candidate) => Candidate;
  readonly fitness: (candidate: Candidate) => number;
  readonly beats: (one: Candidate, other: Candidate) => boolean;
  /** Checked before each generation. */
  readonly hasTime: () => boolean;
}

const MOST_IDLE_GENERATIONS = 10;
/** Reached long before the time is up, so that slow machines find the same. */
const MOST_GENERATIONS = 40;
const MUTATION_RATE = 0.3;

export function findFittest<Candidate>(population: readonly Candidate[], search: GeneticSearch<Candidate>): Candidate {
  const { random, beats, fitness } = search;
  const pick = (from: readonly Candidate[]): Candidate => from[Math.floor(random() * from.length)]!;
  const winner = (one: Candidate, other: Candidate): Candidate => (beats(other, one) ? other : one);

  let best: Candidate = population[0]!;
  let generation = population;
  for (let count = 0, idle = 0; count < MOST_GENERATIONS && idle < MOST_IDLE_GENERATIONS && search.hasTime(); count++) {
    const parents = generation;
    const leader = parents.reduce(winner);
    generation = parents.map((_, index) => {
      if (!index) return leader;
      const child = search.crossover(winner(pick(parents), pick(parents)), winner(pick(parents), pick(parents)));
      return random() < MUTATION_RATE ? search.mutate(child) : child;
    });
    const fittest = generation.reduce(winner);
    idle = fitness(fittest) > fitness(best) ? 0 : idle + 1;
    best = winner(fittest, best);
  }
  return best;
}
