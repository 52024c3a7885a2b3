/*
 * Drives the slider through a parent that caps its value, to show that the accepted value replaces
 * the dragged one after release.
 */
import { fireEvent } from '@testing-library/react-native';
import { useState } from 'react';
import { renderInApp } from '../../ui/testing';
import { SliderField } from './SliderField';

/**
 * Accepts at most 44: a release at 57 stores 44, while 30 is stored unchanged.
 */
function UpTo44() {
  const [age, setAge] = useState(18);
  return (
    <SliderField
      label="Min"
      min={18}
      max={60}
      unit=" yrs"
      value={age}
      onSlideEnd={(next) => setAge(Math.min(next, 44))}
    />
  );
}

test('returns to the accepted value when released', async () => {
  const { getByLabelText, getByText } = await renderInApp(<UpTo44 />);
  const slider = getByLabelText('Min');
  fireEvent(slider, 'slidingStart', 18);
  fireEvent(slider, 'valueChange', 57);
  getByText('57 yrs');
  fireEvent(slider, 'slidingComplete', 57);
  getByText('44 yrs');
  expect(getByLabelText('Min').props.value).toBe(44);

  // Screen readers change the value without `slidingStart` and `slidingComplete`.
  fireEvent(slider, 'valueChange', 30);
  expect(getByLabelText('Min').props.value).toBe(30);
  // Even without a release event, 50 must end as the accepted 44.
  fireEvent(slider, 'valueChange', 50);
  getByText('44 yrs');
});
