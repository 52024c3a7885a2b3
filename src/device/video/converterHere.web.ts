import { mediabunnyModule } from './mediabunnyModule';

/**
 * What the encoder of sound takes for the converter itself (see `metro.config.js`), which is here by then. Named by two
 * files that come later, all of it would else be among what every screen needs.
 */
export const { CustomAudioEncoder, EncodedPacket, Logging, registerEncoder } = mediabunnyModule.kit!;
