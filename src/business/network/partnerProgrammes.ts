/**
 * Feeds the cards below the partner list in NetworkTab, in this order. Each label must be unique:
 * it is the React key, and it is compared with the label being sent to pick the busy button, so
 * two equal labels would both turn busy. The label also completes the spoken name of the button
 * and the success toast. An entry without a color passes undefined to both card and button.
 */
export const PARTNER_PROGRAMMES: readonly { icon: string; label: string; text: string; color?: string }[] = [
  {
    icon: 'star',
    label: 'Backing Marketplace',
    text: 'Get discovered by brands looking to back Zuzez like yours. Set your Backing tiers, Crowd data, and pricing.',
    color: '#f59e0b',
  },
  {
    icon: 'code',
    label: 'API Connects',
    text: 'Connect Ticketmaster, Eventbrite, WhatsApp Business, Stripe, Yoco, Ozow, and 50+ more to automate your Biz Hub.',
    color: '#8b5cf6',
  },
  {
    icon: 'users',
    label: 'Co-Yolv Network',
    text: 'Link up with other organisers to cross-promote, split costs, and expand reach. Stacks split managed automatically.',
    color: '#10b981',
  },
  {
    icon: 'share-2',
    label: 'Affiliate Programme',
    text: 'Invite promoters to sell Passes and hype your Zuzez. Track commissions, set payouts, and manage your affiliate army.',
  },
  {
    icon: 'truck',
    label: 'Commute Hub',
    text: 'Link with transport providers — Uber, Bolt, private charters, and shuttles — to offer Ravazu seamless rides to your Zuzez.',
    color: '#06b6d4',
  },
  {
    icon: 'camera',
    label: 'Creative Network',
    text: 'Book photographers, videographers, DJs, and designers directly. All billing tracked inside your Biz Hub.',
    color: '#ec4899',
  },
];
