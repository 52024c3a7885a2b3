import './src/app/laterCode';
import './src/app/start';
