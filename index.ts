import './src/app/loadSharedChunk';
import './src/app/start';
