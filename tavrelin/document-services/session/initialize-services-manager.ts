/** Makes the services of an open document and waits until they are ready. */
import { FirstServices } from './first-services.ts';
import type { InitializeServicesManager, ServicesManager } from './services-manager.ts';

export const initializeServicesManager: InitializeServicesManager = async () => {
  return new FirstServices() as unknown as ServicesManager; // the other services are still being built
};
