import { mediabunnyModule } from './mediabunnyModule';

/**
 * Replaces the `mediabunny` import of the AAC encoder (see `metro.config.js`). Importing it from two lazy
 * chunks would move all of mediabunny into the initial bundle.
 */
export const { CustomAudioEncoder, EncodedPacket, Logging, registerEncoder } = mediabunnyModule.kit!;
