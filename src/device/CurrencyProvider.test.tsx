import { act, render, waitFor } from '@testing-library/react-native';
import { CurrencyProvider } from './CurrencyProvider';
import { LocationService } from './place/locationService';

test('requests the location only after the app has introduced itself', async () => {
  const country = jest.spyOn(LocationService, 'getCountryCode').mockResolvedValue(null);
  const { rerender } = render(<CurrencyProvider mayAskLocation={false}>{null}</CurrencyProvider>);
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(country).not.toHaveBeenCalled();
  rerender(<CurrencyProvider mayAskLocation>{null}</CurrencyProvider>);
  await waitFor(() => expect(country).toHaveBeenCalledTimes(1));
});
