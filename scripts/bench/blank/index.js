/*
 * Registers an Expo app whose one screen shows a short text.
 */
import { registerRootComponent } from 'expo';
import { createElement } from 'react';
import { Text, View } from 'react-native';

const Blank = () => createElement(View, null, createElement(Text, { testID: 'first' }, 'Hello'));

registerRootComponent(Blank);
