import './src/laterCode';
import './src/start';
