import { registerRootComponent } from 'expo';
import './src/laterCode';
import { App } from './src/App';

registerRootComponent(App);
