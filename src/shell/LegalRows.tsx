import { View } from 'react-native';
import { APP_WEB_URL } from '../core/settings/settings';
import { ListRow } from '../ui/ListRow';
import { CONTACT_EMAIL, openContactEmail, openLegalPage } from './legal';

/** Links to the legal pages and the contact address, in Settings and for signed-out users. */
export const LegalRows = () => (
  <View>
    {!!APP_WEB_URL && (
      <>
        <ListRow
          role="link"
          icon="file-text"
          title="Privacy policy"
          onPress={() => openLegalPage('privacy')}
        />
        <ListRow
          role="link"
          icon="book-open"
          title="Terms of service"
          onPress={() => openLegalPage('terms')}
        />
      </>
    )}
    {!!CONTACT_EMAIL && (
      <ListRow
        role="link"
        icon="mail"
        title="Contact & complaints"
        caption={CONTACT_EMAIL}
        onPress={openContactEmail}
      />
    )}
  </View>
);
