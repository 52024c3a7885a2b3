// Written by `npm run db:types` from supabase/schemas; changes made here are lost.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

export type Database = {
  public: {
    Tables: {
      activity_feed: {
        Row: {
          id: number;
          recipient_id: string;
          actor_id: string | null;
          action_type: string;
          target_id: string | null;
          target_type: string | null;
          target_title: string | null;
          actor_username: string | null;
          actor_avatar: string | null;
          read: boolean;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: never;
          recipient_id: string;
          actor_id?: string | null;
          action_type: string;
          target_id?: string | null;
          target_type?: string | null;
          target_title?: string | null;
          actor_username?: string | null;
          actor_avatar?: string | null;
          read?: boolean;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: never;
          recipient_id?: string;
          actor_id?: string | null;
          action_type?: string;
          target_id?: string | null;
          target_type?: string | null;
          target_title?: string | null;
          actor_username?: string | null;
          actor_avatar?: string | null;
          read?: boolean;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'activity_feed_recipient_id_fkey';
            columns: ['recipient_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      ad_campaigns: {
        Row: {
          id: string;
          business_id: string;
          owner_id: string | null;
          name: string;
          campaign_type: string;
          headline: string;
          subline: string;
          cta_text: string;
          cta_url: string | null;
          budget_total: number;
          budget_spent: number;
          start_date: string | null;
          end_date: string | null;
          status: string;
          targeting: Json;
          impressions: number;
          clicks: number;
          conversions: number;
          revenue_attributed: number;
          is_taken_down: boolean;
          auto_hidden: boolean;
          stands_last: boolean;
          created_at: string;
          phases: string[];
          genders: string[];
          cities: string[];
          age_min: number | null;
          age_max: number | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          business_id: string;
          owner_id?: string | null;
          name: string;
          campaign_type?: string;
          headline?: string;
          subline?: string;
          cta_text?: string;
          cta_url?: string | null;
          budget_total?: number;
          budget_spent?: number;
          start_date?: string | null;
          end_date?: string | null;
          status?: string;
          targeting?: Json;
          impressions?: number;
          clicks?: number;
          conversions?: number;
          revenue_attributed?: number;
          is_taken_down?: boolean;
          auto_hidden?: boolean;
          stands_last?: boolean;
          created_at?: string;
          phases?: string[];
          genders?: string[];
          cities?: string[];
          age_min?: number | null;
          age_max?: number | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          business_id?: string;
          owner_id?: string | null;
          name?: string;
          campaign_type?: string;
          headline?: string;
          subline?: string;
          cta_text?: string;
          cta_url?: string | null;
          budget_total?: number;
          budget_spent?: number;
          start_date?: string | null;
          end_date?: string | null;
          status?: string;
          targeting?: Json;
          impressions?: number;
          clicks?: number;
          conversions?: number;
          revenue_attributed?: number;
          is_taken_down?: boolean;
          auto_hidden?: boolean;
          stands_last?: boolean;
          created_at?: string;
          phases?: string[];
          genders?: string[];
          cities?: string[];
          age_min?: number | null;
          age_max?: number | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'ad_campaigns_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'ad_campaigns_owner_id_fkey';
            columns: ['owner_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      ad_tokens: {
        Row: {
          id: string;
          user_id: string;
          gift_id: string;
          reach: string;
          radius_km: number;
          audience_cap: number;
          issued_at: string;
          expires_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          gift_id: string;
          reach: string;
          radius_km: number;
          audience_cap: number;
          issued_at?: string;
          expires_at: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          gift_id?: string;
          reach?: string;
          radius_km?: number;
          audience_cap?: number;
          issued_at?: string;
          expires_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'ad_tokens_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      analytics_events: {
        Row: {
          id: string;
          event: string;
          props: Json;
          session_id: string | null;
          platform: string | null;
          user_id: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event: string;
          props?: Json;
          session_id?: string | null;
          platform?: string | null;
          user_id?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event?: string;
          props?: Json;
          session_id?: string | null;
          platform?: string | null;
          user_id?: string | null;
          created_at?: string;
        };
        Relationships: [];
      };
      app_updates: {
        Row: {
          id: string;
          type: string | null;
          version: string | null;
          title: string;
          description: string;
          released_at: string;
        };
        Insert: {
          id?: string;
          type?: string | null;
          version?: string | null;
          title: string;
          description?: string;
          released_at?: string;
        };
        Update: {
          id?: string;
          type?: string | null;
          version?: string | null;
          title?: string;
          description?: string;
          released_at?: string;
        };
        Relationships: [];
      };
      audience_segments: {
        Row: {
          id: string;
          business_id: string;
          name: string;
          size: number;
          estimated_reach: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          business_id: string;
          name: string;
          size?: number;
          estimated_reach?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          business_id?: string;
          name?: string;
          size?: number;
          estimated_reach?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'audience_segments_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      business_page_blocks: {
        Row: {
          id: string;
          business_id: string;
          block_type: string;
          position: number;
          config: Json;
          visible: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          business_id: string;
          block_type: string;
          position?: number;
          config?: Json;
          visible?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          business_id?: string;
          block_type?: string;
          position?: number;
          config?: Json;
          visible?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'business_page_blocks_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      business_partnerships: {
        Row: {
          id: string;
          business_id: string;
          partner_id: string;
          status: string;
          partnership_type: string;
          partner_name: string | null;
          partner_type: string | null;
          revenue_share: number;
          revenue_earned: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          business_id: string;
          partner_id: string;
          status?: string;
          partnership_type?: string;
          partner_name?: string | null;
          partner_type?: string | null;
          revenue_share?: number;
          revenue_earned?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          business_id?: string;
          partner_id?: string;
          status?: string;
          partnership_type?: string;
          partner_name?: string | null;
          partner_type?: string | null;
          revenue_share?: number;
          revenue_earned?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'business_partnerships_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'business_partnerships_partner_id_fkey';
            columns: ['partner_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      business_profiles: {
        Row: {
          id: string;
          user_id: string | null;
          business_name: string;
          business_type: string;
          tagline: string;
          description: string;
          website: string;
          phone: string;
          logo_url: string | null;
          store_enabled: boolean;
          store_slug: string | null;
          store_theme: string;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string | null;
          business_name: string;
          business_type?: string;
          tagline?: string;
          description?: string;
          website?: string;
          phone?: string;
          logo_url?: string | null;
          store_enabled?: boolean;
          store_slug?: string | null;
          store_theme?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string | null;
          business_name?: string;
          business_type?: string;
          tagline?: string;
          description?: string;
          website?: string;
          phone?: string;
          logo_url?: string | null;
          store_enabled?: boolean;
          store_slug?: string | null;
          store_theme?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'business_profiles_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      campaign_analytics: {
        Row: {
          campaign_id: string;
          business_id: string;
          event_type: string;
          day: string;
          count: number;
        };
        Insert: {
          campaign_id: string;
          business_id: string;
          event_type: string;
          day: string;
          count?: number;
        };
        Update: {
          campaign_id?: string;
          business_id?: string;
          event_type?: string;
          day?: string;
          count?: number;
        };
        Relationships: [
          {
            foreignKeyName: 'campaign_analytics_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'campaign_analytics_campaign_id_fkey';
            columns: ['campaign_id'];
            isOneToOne: false;
            referencedRelation: 'ad_campaigns';
            referencedColumns: ['id'];
          },
        ];
      };
      cashout_requests: {
        Row: {
          id: string;
          user_id: string;
          diamond_amount: number;
          fiat_amount: number;
          status: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          diamond_amount: number;
          fiat_amount: number;
          status?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          diamond_amount?: number;
          fiat_amount?: number;
          status?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'cashout_requests_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      client_errors: {
        Row: {
          id: string;
          user_id: string | null;
          label: string | null;
          message: string | null;
          context: Json;
          platform: string | null;
          app_version: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id?: string | null;
          label?: string | null;
          message?: string | null;
          context?: Json;
          platform?: string | null;
          app_version?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string | null;
          label?: string | null;
          message?: string | null;
          context?: Json;
          platform?: string | null;
          app_version?: string | null;
          created_at?: string;
        };
        Relationships: [];
      };
      club_invitations: {
        Row: {
          id: string;
          club_id: string;
          inviter_id: string;
          invitee_id: string;
          role: string;
          position: string | null;
          message: string;
          status: string;
          expires_at: string;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          club_id: string;
          inviter_id?: string;
          invitee_id: string;
          role?: string;
          position?: string | null;
          message?: string;
          status?: string;
          expires_at?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          club_id?: string;
          inviter_id?: string;
          invitee_id?: string;
          role?: string;
          position?: string | null;
          message?: string;
          status?: string;
          expires_at?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'club_invitations_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'club_invitations_invitee_id_fkey';
            columns: ['invitee_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'club_invitations_inviter_id_fkey';
            columns: ['inviter_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      club_memberships: {
        Row: {
          id: string;
          club_id: string;
          user_id: string;
          role: string;
          position: string | null;
          display_name: string | null;
          jersey_number: string | null;
          photo_url: string | null;
          season: string | null;
          is_active: boolean;
          joined_at: string;
          left_at: string | null;
        };
        Insert: {
          id?: string;
          club_id: string;
          user_id: string;
          role?: string;
          position?: string | null;
          display_name?: string | null;
          jersey_number?: string | null;
          photo_url?: string | null;
          season?: string | null;
          is_active?: boolean;
          joined_at?: string;
          left_at?: string | null;
        };
        Update: {
          id?: string;
          club_id?: string;
          user_id?: string;
          role?: string;
          position?: string | null;
          display_name?: string | null;
          jersey_number?: string | null;
          photo_url?: string | null;
          season?: string | null;
          is_active?: boolean;
          joined_at?: string;
          left_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'club_memberships_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'club_memberships_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      clubs: {
        Row: {
          id: string;
          owner_id: string;
          name: string;
          short_name: string | null;
          sport_type: string | null;
          category: string;
          city: string | null;
          country: string;
          bio: string | null;
          logo_url: string | null;
          banner_url: string | null;
          home_ground: string | null;
          contact_email: string | null;
          founded_year: number | null;
          is_active: boolean;
          is_verified: boolean;
          members_count: number;
          events_count: number;
          trophies_count: number;
          created_at: string;
          updated_at: string;
        };
        Insert: {
          id?: string;
          owner_id?: string;
          name: string;
          short_name?: string | null;
          sport_type?: string | null;
          category?: string;
          city?: string | null;
          country?: string;
          bio?: string | null;
          logo_url?: string | null;
          banner_url?: string | null;
          home_ground?: string | null;
          contact_email?: string | null;
          founded_year?: number | null;
          is_active?: boolean;
          is_verified?: boolean;
          members_count?: number;
          events_count?: number;
          trophies_count?: number;
          created_at?: string;
          updated_at?: string;
        };
        Update: {
          id?: string;
          owner_id?: string;
          name?: string;
          short_name?: string | null;
          sport_type?: string | null;
          category?: string;
          city?: string | null;
          country?: string;
          bio?: string | null;
          logo_url?: string | null;
          banner_url?: string | null;
          home_ground?: string | null;
          contact_email?: string | null;
          founded_year?: number | null;
          is_active?: boolean;
          is_verified?: boolean;
          members_count?: number;
          events_count?: number;
          trophies_count?: number;
          created_at?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'clubs_owner_id_fkey';
            columns: ['owner_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      coin_ledger: {
        Row: {
          id: string;
          user_id: string;
          amount: number;
          reason: string | null;
          reference: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          amount: number;
          reason?: string | null;
          reference?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          amount?: number;
          reason?: string | null;
          reference?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'coin_ledger_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      competitions: {
        Row: {
          id: string;
          name: string;
          sport_type: string;
          kind: string;
          region: string | null;
          country: string;
          organizer_id: string;
          vote_threshold: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          name: string;
          sport_type?: string;
          kind?: string;
          region?: string | null;
          country?: string;
          organizer_id?: string;
          vote_threshold?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          name?: string;
          sport_type?: string;
          kind?: string;
          region?: string | null;
          country?: string;
          organizer_id?: string;
          vote_threshold?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'competitions_organizer_id_fkey';
            columns: ['organizer_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      contextual_ads: {
        Row: {
          id: string;
          active: boolean;
          priority: number;
          type: string;
          event_id: string | null;
          headline: string;
          subline: string | null;
          badge: string | null;
          icon: string | null;
          cta: string | null;
          color: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          active?: boolean;
          priority?: number;
          type?: string;
          event_id?: string | null;
          headline: string;
          subline?: string | null;
          badge?: string | null;
          icon?: string | null;
          cta?: string | null;
          color?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          active?: boolean;
          priority?: number;
          type?: string;
          event_id?: string | null;
          headline?: string;
          subline?: string | null;
          badge?: string | null;
          icon?: string | null;
          cta?: string | null;
          color?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'contextual_ads_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      crew_invites: {
        Row: {
          id: string;
          crew_id: string;
          inviter_id: string;
          invitee_id: string;
          status: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          crew_id: string;
          inviter_id: string;
          invitee_id: string;
          status?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          crew_id?: string;
          inviter_id?: string;
          invitee_id?: string;
          status?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'crew_invites_crew_id_fkey';
            columns: ['crew_id'];
            isOneToOne: false;
            referencedRelation: 'crews';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'crew_invites_invitee_id_fkey';
            columns: ['invitee_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'crew_invites_inviter_id_fkey';
            columns: ['inviter_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      crew_members: {
        Row: {
          id: string;
          crew_id: string;
          user_id: string;
          role: string;
          joined_at: string;
        };
        Insert: {
          id?: string;
          crew_id: string;
          user_id: string;
          role?: string;
          joined_at?: string;
        };
        Update: {
          id?: string;
          crew_id?: string;
          user_id?: string;
          role?: string;
          joined_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'crew_members_crew_id_fkey';
            columns: ['crew_id'];
            isOneToOne: false;
            referencedRelation: 'crews';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'crew_members_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      crews: {
        Row: {
          id: string;
          name: string;
          description: string | null;
          icon: string;
          color: string;
          owner_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          name: string;
          description?: string | null;
          icon?: string;
          color?: string;
          owner_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          name?: string;
          description?: string | null;
          icon?: string;
          color?: string;
          owner_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'crews_owner_id_fkey';
            columns: ['owner_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      diamond_ledger: {
        Row: {
          id: string;
          user_id: string;
          amount: number;
          reason: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          amount: number;
          reason?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          amount?: number;
          reason?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'diamond_ledger_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      disputes: {
        Row: {
          id: string;
          booking_id: string;
          raised_by: string | null;
          reason: string | null;
          status: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          booking_id: string;
          raised_by?: string | null;
          reason?: string | null;
          status?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          booking_id?: string;
          raised_by?: string | null;
          reason?: string | null;
          status?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'disputes_booking_id_fkey';
            columns: ['booking_id'];
            isOneToOne: true;
            referencedRelation: 'service_bookings';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'disputes_raised_by_fkey';
            columns: ['raised_by'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      dm_rooms: {
        Row: {
          id: string;
          participant_1: string;
          participant_2: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          participant_1: string;
          participant_2: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          participant_1?: string;
          participant_2?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'dm_rooms_participant_1_fkey';
            columns: ['participant_1'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'dm_rooms_participant_2_fkey';
            columns: ['participant_2'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      echo_likes: {
        Row: {
          id: string;
          echo_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          echo_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          echo_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'echo_likes_echo_id_fkey';
            columns: ['echo_id'];
            isOneToOne: false;
            referencedRelation: 'echoes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'echo_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      echoes: {
        Row: {
          id: string;
          event_id: string | null;
          user_id: string;
          body: string;
          parent_id: string | null;
          likes: number;
          created_at: string;
          stands_last: boolean;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id?: string | null;
          user_id?: string;
          body: string;
          parent_id?: string | null;
          likes?: number;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string | null;
          user_id?: string;
          body?: string;
          parent_id?: string | null;
          likes?: number;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'echoes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'echoes_parent_id_fkey';
            columns: ['parent_id'];
            isOneToOne: false;
            referencedRelation: 'echoes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'echoes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_awards: {
        Row: {
          id: string;
          event_id: string;
          created_by: string | null;
          category: string | null;
          award_label: string | null;
          award_icon: string | null;
          recipient_user_id: string | null;
          recipient_name: string | null;
          recipient_club_id: string | null;
          recipient_club_name: string | null;
          stat_value: number | null;
          stat_label: string | null;
          season: string | null;
          notes: string | null;
          is_published: boolean;
          published_at: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          created_by?: string | null;
          category?: string | null;
          award_label?: string | null;
          award_icon?: string | null;
          recipient_user_id?: string | null;
          recipient_name?: string | null;
          recipient_club_id?: string | null;
          recipient_club_name?: string | null;
          stat_value?: number | null;
          stat_label?: string | null;
          season?: string | null;
          notes?: string | null;
          is_published?: boolean;
          published_at?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          created_by?: string | null;
          category?: string | null;
          award_label?: string | null;
          award_icon?: string | null;
          recipient_user_id?: string | null;
          recipient_name?: string | null;
          recipient_club_id?: string | null;
          recipient_club_name?: string | null;
          stat_value?: number | null;
          stat_label?: string | null;
          season?: string | null;
          notes?: string | null;
          is_published?: boolean;
          published_at?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_awards_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_awards_recipient_club_id_fkey';
            columns: ['recipient_club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_awards_recipient_user_id_fkey';
            columns: ['recipient_user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_carpool_requests: {
        Row: {
          id: string;
          carpool_id: string;
          rider_id: string;
          event_id: string;
          status: string;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          carpool_id: string;
          rider_id?: string;
          event_id: string;
          status?: string;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          carpool_id?: string;
          rider_id?: string;
          event_id?: string;
          status?: string;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_carpool_requests_carpool_id_fkey';
            columns: ['carpool_id'];
            isOneToOne: false;
            referencedRelation: 'event_carpools';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_carpool_requests_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_carpool_requests_rider_id_fkey';
            columns: ['rider_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_carpools: {
        Row: {
          id: string;
          event_id: string;
          driver_id: string;
          seats_available: number;
          seats_taken: number;
          departure_area: string;
          departure_time: string | null;
          return_trip: boolean;
          return_time: string | null;
          note: string | null;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          driver_id?: string;
          seats_available: number;
          seats_taken?: number;
          departure_area: string;
          departure_time?: string | null;
          return_trip?: boolean;
          return_time?: string | null;
          note?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          driver_id?: string;
          seats_available?: number;
          seats_taken?: number;
          departure_area?: string;
          departure_time?: string | null;
          return_trip?: boolean;
          return_time?: string | null;
          note?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_carpools_driver_id_fkey';
            columns: ['driver_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_carpools_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_chat_messages: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          message: string;
          reply_to: string | null;
          pinned: boolean;
          pinned_by: string | null;
          deleted: boolean;
          created_at: string;
          writer: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          message: string;
          reply_to?: string | null;
          pinned?: boolean;
          pinned_by?: string | null;
          deleted?: boolean;
          created_at?: string;
          writer?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          message?: string;
          reply_to?: string | null;
          pinned?: boolean;
          pinned_by?: string | null;
          deleted?: boolean;
          created_at?: string;
          writer?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_chat_messages_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_chat_messages_reply_to_fkey';
            columns: ['reply_to'];
            isOneToOne: false;
            referencedRelation: 'event_chat_messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_chat_messages_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_checkins: {
        Row: {
          id: string;
          user_id: string;
          event_id: string | null;
          created_at: string;
          checked_in_at: string;
          city: string | null;
          identity_mode: string | null;
        };
        Insert: {
          id?: string;
          user_id: string;
          event_id?: string | null;
          created_at?: string;
          checked_in_at?: string;
          city?: string | null;
          identity_mode?: string | null;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string | null;
          created_at?: string;
          checked_in_at?: string;
          city?: string | null;
          identity_mode?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'event_checkins_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_checkins_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_crowd_votes: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          level: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          level: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          level?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_crowd_votes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_crowd_votes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_followers: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          notify_lineup: boolean;
          notify_nowplaying: boolean;
          notify_updates: boolean;
          notify_results: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          notify_lineup?: boolean;
          notify_nowplaying?: boolean;
          notify_updates?: boolean;
          notify_results?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          notify_lineup?: boolean;
          notify_nowplaying?: boolean;
          notify_updates?: boolean;
          notify_results?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_followers_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_followers_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_gallery: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          url: string;
          media_type: string;
          like_count: number;
          created_at: string;
          stands_last: boolean;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          url: string;
          media_type?: string;
          like_count?: number;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          url?: string;
          media_type?: string;
          like_count?: number;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_gallery_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_gallery_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_gallery_likes: {
        Row: {
          id: string;
          gallery_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          gallery_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          gallery_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_gallery_likes_gallery_id_fkey';
            columns: ['gallery_id'];
            isOneToOne: false;
            referencedRelation: 'event_gallery';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_gallery_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_guest_likes: {
        Row: {
          id: string;
          guest_id: string;
          user_id: string;
          event_id: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          guest_id: string;
          user_id?: string;
          event_id?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          guest_id?: string;
          user_id?: string;
          event_id?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_guest_likes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_guest_likes_guest_id_fkey';
            columns: ['guest_id'];
            isOneToOne: false;
            referencedRelation: 'event_guests';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_guest_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_guests: {
        Row: {
          id: string;
          event_id: string;
          player_id: string | null;
          user_id: string | null;
          guest_name: string | null;
          tags_account: boolean;
          role: string;
          team_side: string | null;
          club_id: string | null;
          added_by: string | null;
          rating: number | null;
          placement: number | null;
          award: string | null;
          like_count: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          player_id?: string | null;
          user_id?: string | null;
          guest_name?: string | null;
          tags_account?: boolean;
          role?: string;
          team_side?: string | null;
          club_id?: string | null;
          added_by?: string | null;
          rating?: number | null;
          placement?: number | null;
          award?: string | null;
          like_count?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          player_id?: string | null;
          user_id?: string | null;
          guest_name?: string | null;
          tags_account?: boolean;
          role?: string;
          team_side?: string | null;
          club_id?: string | null;
          added_by?: string | null;
          rating?: number | null;
          placement?: number | null;
          award?: string | null;
          like_count?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_guests_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_guests_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_guests_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_guests_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_judge_scores: {
        Row: {
          id: string;
          event_id: string;
          judge_id: string;
          judge_name: string | null;
          participant_id: string | null;
          participant_name: string | null;
          category: string | null;
          score: number;
          max_score: number | null;
          notes: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          judge_id?: string;
          judge_name?: string | null;
          participant_id?: string | null;
          participant_name?: string | null;
          category?: string | null;
          score: number;
          max_score?: number | null;
          notes?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          judge_id?: string;
          judge_name?: string | null;
          participant_id?: string | null;
          participant_name?: string | null;
          category?: string | null;
          score?: number;
          max_score?: number | null;
          notes?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_judge_scores_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_judge_scores_judge_id_fkey';
            columns: ['judge_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_judge_scores_participant_id_fkey';
            columns: ['participant_id'];
            isOneToOne: false;
            referencedRelation: 'event_teams';
            referencedColumns: ['id'];
          },
        ];
      };
      event_lineup: {
        Row: {
          id: string;
          event_id: string;
          name: string;
          role: string | null;
          stage: string | null;
          set_start: string | null;
          set_end: string | null;
          set_date: string | null;
          position: number | null;
          social_handle: string | null;
          bio: string | null;
          deleted_at: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
          role?: string | null;
          stage?: string | null;
          set_start?: string | null;
          set_end?: string | null;
          set_date?: string | null;
          position?: number | null;
          social_handle?: string | null;
          bio?: string | null;
          deleted_at?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
          role?: string | null;
          stage?: string | null;
          set_start?: string | null;
          set_end?: string | null;
          set_date?: string | null;
          position?: number | null;
          social_handle?: string | null;
          bio?: string | null;
          deleted_at?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_lineup_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_moment_reactions: {
        Row: {
          id: string;
          moment_id: string;
          user_id: string;
          emoji: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          moment_id: string;
          user_id?: string;
          emoji: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          moment_id?: string;
          user_id?: string;
          emoji?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_moment_reactions_moment_id_fkey';
            columns: ['moment_id'];
            isOneToOne: false;
            referencedRelation: 'event_moments';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_moment_reactions_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_moment_views: {
        Row: {
          id: string;
          moment_id: string;
          viewer_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          moment_id: string;
          viewer_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          moment_id?: string;
          viewer_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_moment_views_moment_id_fkey';
            columns: ['moment_id'];
            isOneToOne: false;
            referencedRelation: 'event_moments';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_moment_views_viewer_id_fkey';
            columns: ['viewer_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_moments: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          media_url: string;
          media_type: string;
          caption: string | null;
          expires_at: string;
          view_count: number;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          media_url: string;
          media_type?: string;
          caption?: string | null;
          expires_at?: string;
          view_count?: number;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          media_url?: string;
          media_type?: string;
          caption?: string | null;
          expires_at?: string;
          view_count?: number;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_moments_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_moments_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_now_playing: {
        Row: {
          id: string;
          event_id: string;
          lineup_id: string | null;
          setlist_id: string | null;
          artist_name: string;
          song_title: string | null;
          is_active: boolean;
          started_at: string;
          ended_at: string | null;
        };
        Insert: {
          id?: string;
          event_id: string;
          lineup_id?: string | null;
          setlist_id?: string | null;
          artist_name: string;
          song_title?: string | null;
          is_active?: boolean;
          started_at?: string;
          ended_at?: string | null;
        };
        Update: {
          id?: string;
          event_id?: string;
          lineup_id?: string | null;
          setlist_id?: string | null;
          artist_name?: string;
          song_title?: string | null;
          is_active?: boolean;
          started_at?: string;
          ended_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'event_now_playing_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_now_playing_lineup_id_fkey';
            columns: ['lineup_id'];
            isOneToOne: false;
            referencedRelation: 'event_lineup';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_now_playing_setlist_id_fkey';
            columns: ['setlist_id'];
            isOneToOne: false;
            referencedRelation: 'event_setlists';
            referencedColumns: ['id'];
          },
        ];
      };
      event_playlist_tracks: {
        Row: {
          id: string;
          playlist_id: string;
          track_id: string;
          platform: string | null;
          title: string;
          artist: string | null;
          thumbnail: string | null;
          duration_ms: number | null;
          votes: number;
          added_by: string | null;
          dedication: string | null;
          status: string;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          playlist_id: string;
          track_id: string;
          platform?: string | null;
          title: string;
          artist?: string | null;
          thumbnail?: string | null;
          duration_ms?: number | null;
          votes?: number;
          added_by?: string | null;
          dedication?: string | null;
          status?: string;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          playlist_id?: string;
          track_id?: string;
          platform?: string | null;
          title?: string;
          artist?: string | null;
          thumbnail?: string | null;
          duration_ms?: number | null;
          votes?: number;
          added_by?: string | null;
          dedication?: string | null;
          status?: string;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_playlist_tracks_added_by_fkey';
            columns: ['added_by'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_playlist_tracks_playlist_id_fkey';
            columns: ['playlist_id'];
            isOneToOne: false;
            referencedRelation: 'event_playlists';
            referencedColumns: ['id'];
          },
        ];
      };
      event_playlists: {
        Row: {
          id: string;
          event_id: string;
          created_by: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          created_by?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          created_by?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_playlists_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: true;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_poll_votes: {
        Row: {
          id: string;
          poll_id: string;
          user_id: string;
          option_ids: Json;
          created_at: string;
        };
        Insert: {
          id?: string;
          poll_id: string;
          user_id: string;
          option_ids: Json;
          created_at?: string;
        };
        Update: {
          id?: string;
          poll_id?: string;
          user_id?: string;
          option_ids?: Json;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_poll_votes_poll_id_fkey';
            columns: ['poll_id'];
            isOneToOne: false;
            referencedRelation: 'event_polls';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_poll_votes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_polls: {
        Row: {
          id: string;
          event_id: string;
          question: string;
          options: Json;
          author_id: string | null;
          schedule_slot: Json | null;
          votes: Json;
          vote_counts: number[];
          created_by: string | null;
          allow_multi_choice: boolean;
          ends_at: string | null;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          question: string;
          options: Json;
          author_id?: string | null;
          schedule_slot?: Json | null;
          votes?: Json;
          vote_counts?: number[];
          created_by?: string | null;
          allow_multi_choice?: boolean;
          ends_at?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          question?: string;
          options?: Json;
          author_id?: string | null;
          schedule_slot?: Json | null;
          votes?: Json;
          vote_counts?: number[];
          created_by?: string | null;
          allow_multi_choice?: boolean;
          ends_at?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_polls_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_polls_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_ratings: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          rating: number;
          review: string | null;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          rating: number;
          review?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          rating?: number;
          review?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_ratings_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_ratings_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_reactions: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          reaction_key: string;
          identity_mode: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          reaction_key: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          reaction_key?: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_reactions_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_reactions_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_reminders: {
        Row: {
          id: string;
          user_id: string;
          event_id: string;
          remind_at: string;
          minutes_before: number;
          sent: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id?: string;
          event_id: string;
          remind_at: string;
          minutes_before?: number;
          sent?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string;
          remind_at?: string;
          minutes_before?: number;
          sent?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_reminders_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_reminders_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_removals: {
        Row: {
          event_id: string;
          by_moderators: boolean;
          removed_at: string;
        };
        Insert: {
          event_id: string;
          by_moderators?: boolean;
          removed_at?: string;
        };
        Update: {
          event_id?: string;
          by_moderators?: boolean;
          removed_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_removals_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: true;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_roles: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          role: string;
          granted_by: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id: string;
          role: string;
          granted_by?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          role?: string;
          granted_by?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_roles_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_roles_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_rsvps: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          status: string;
          tier_id: string | null;
          identity_mode: string | null;
          created_at: string;
          answered_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          status: string;
          tier_id?: string | null;
          identity_mode?: string | null;
          created_at?: string;
          answered_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          status?: string;
          tier_id?: string | null;
          identity_mode?: string | null;
          created_at?: string;
          answered_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_rsvps_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_rsvps_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_series: {
        Row: {
          id: string;
          creator_id: string;
          name: string;
          description: string | null;
          cover_url: string | null;
          category: string | null;
          stop_count: number | null;
          city_count: number | null;
          starts_on: string | null;
          ends_on: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          creator_id?: string;
          name: string;
          description?: string | null;
          cover_url?: string | null;
          category?: string | null;
          stop_count?: number | null;
          city_count?: number | null;
          starts_on?: string | null;
          ends_on?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          creator_id?: string;
          name?: string;
          description?: string | null;
          cover_url?: string | null;
          category?: string | null;
          stop_count?: number | null;
          city_count?: number | null;
          starts_on?: string | null;
          ends_on?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_series_creator_id_fkey';
            columns: ['creator_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_series_followers: {
        Row: {
          id: string;
          series_id: string;
          user_id: string;
          notify_before_hours: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          series_id: string;
          user_id: string;
          notify_before_hours?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          series_id?: string;
          user_id?: string;
          notify_before_hours?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_series_followers_series_id_fkey';
            columns: ['series_id'];
            isOneToOne: false;
            referencedRelation: 'event_series';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_series_followers_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_sessions: {
        Row: {
          id: string;
          event_id: string;
          title: string;
          speaker: string | null;
          type: string | null;
          room: string | null;
          start_time: string | null;
          end_time: string | null;
          description: string | null;
          is_live: boolean;
          went_live_at: string | null;
          session_date: string | null;
          position: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          title: string;
          speaker?: string | null;
          type?: string | null;
          room?: string | null;
          start_time?: string | null;
          end_time?: string | null;
          description?: string | null;
          is_live?: boolean;
          went_live_at?: string | null;
          session_date?: string | null;
          position?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          title?: string;
          speaker?: string | null;
          type?: string | null;
          room?: string | null;
          start_time?: string | null;
          end_time?: string | null;
          description?: string | null;
          is_live?: boolean;
          went_live_at?: string | null;
          session_date?: string | null;
          position?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_sessions_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_setlists: {
        Row: {
          id: string;
          event_id: string;
          lineup_id: string | null;
          track_number: number | null;
          song_title: string;
          is_played: boolean;
          played_at: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          lineup_id?: string | null;
          track_number?: number | null;
          song_title: string;
          is_played?: boolean;
          played_at?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          lineup_id?: string | null;
          track_number?: number | null;
          song_title?: string;
          is_played?: boolean;
          played_at?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_setlists_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_setlists_lineup_id_fkey';
            columns: ['lineup_id'];
            isOneToOne: false;
            referencedRelation: 'event_lineup';
            referencedColumns: ['id'];
          },
        ];
      };
      event_speakers: {
        Row: {
          id: string;
          event_id: string;
          name: string;
          is_keynote: boolean;
          position: number | null;
          bio: string | null;
          photo_url: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
          is_keynote?: boolean;
          position?: number | null;
          bio?: string | null;
          photo_url?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
          is_keynote?: boolean;
          position?: number | null;
          bio?: string | null;
          photo_url?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_speakers_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_sport_config: {
        Row: {
          event_id: string;
          sport_type: string | null;
          format: string | null;
          periods: number | null;
          updated_at: string;
        };
        Insert: {
          event_id: string;
          sport_type?: string | null;
          format?: string | null;
          periods?: number | null;
          updated_at?: string;
        };
        Update: {
          event_id?: string;
          sport_type?: string | null;
          format?: string | null;
          periods?: number | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_sport_config_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: true;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_stages: {
        Row: {
          id: string;
          event_id: string;
          name: string;
          description: string | null;
          capacity: number | null;
          color: string | null;
          position: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
          description?: string | null;
          capacity?: number | null;
          color?: string | null;
          position?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
          description?: string | null;
          capacity?: number | null;
          color?: string | null;
          position?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_stages_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_stamps: {
        Row: {
          id: string;
          user_id: string;
          event_id: string | null;
          title: string | null;
          venue_name: string | null;
          city: string | null;
          category: string | null;
          touched_down_at: string | null;
          stamp_color: string | null;
          stamp_icon: string | null;
          identity_mode: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          event_id?: string | null;
          title?: string | null;
          venue_name?: string | null;
          city?: string | null;
          category?: string | null;
          touched_down_at?: string | null;
          stamp_color?: string | null;
          stamp_icon?: string | null;
          identity_mode?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string | null;
          title?: string | null;
          venue_name?: string | null;
          city?: string | null;
          category?: string | null;
          touched_down_at?: string | null;
          stamp_color?: string | null;
          stamp_icon?: string | null;
          identity_mode?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_stamps_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_stamps_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_teams: {
        Row: {
          id: string;
          event_id: string;
          name: string;
          project_title: string | null;
          project_desc: string | null;
          project_url: string | null;
          demo_url: string | null;
          tech_stack: string[];
          members: Json;
          leader_id: string | null;
          submitted: boolean;
          submitted_at: string | null;
          score: number | null;
          judge_notes: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
          project_title?: string | null;
          project_desc?: string | null;
          project_url?: string | null;
          demo_url?: string | null;
          tech_stack?: string[];
          members?: Json;
          leader_id?: string | null;
          submitted?: boolean;
          submitted_at?: string | null;
          score?: number | null;
          judge_notes?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
          project_title?: string | null;
          project_desc?: string | null;
          project_url?: string | null;
          demo_url?: string | null;
          tech_stack?: string[];
          members?: Json;
          leader_id?: string | null;
          submitted?: boolean;
          submitted_at?: string | null;
          score?: number | null;
          judge_notes?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_teams_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_teams_leader_id_fkey';
            columns: ['leader_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_track_votes: {
        Row: {
          id: string;
          track_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          track_id: string;
          user_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          track_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_track_votes_track_id_fkey';
            columns: ['track_id'];
            isOneToOne: false;
            referencedRelation: 'event_playlist_tracks';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_track_votes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_traffic_routes: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          route_score: number;
          route_reason: string | null;
          cat_score: number | null;
          temporal_score: number | null;
          price_score: number | null;
          location_score: number | null;
          social_score: number | null;
          trust_score: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id: string;
          route_score?: number;
          route_reason?: string | null;
          cat_score?: number | null;
          temporal_score?: number | null;
          price_score?: number | null;
          location_score?: number | null;
          social_score?: number | null;
          trust_score?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          route_score?: number;
          route_reason?: string | null;
          cat_score?: number | null;
          temporal_score?: number | null;
          price_score?: number | null;
          location_score?: number | null;
          social_score?: number | null;
          trust_score?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_traffic_routes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_traffic_routes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_updates: {
        Row: {
          id: string;
          event_id: string;
          author_id: string;
          message: string | null;
          body: string | null;
          content: string | null;
          update_type: string;
          media_url: string | null;
          is_pinned: boolean;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          author_id?: string;
          message?: string | null;
          body?: string | null;
          content?: string | null;
          update_type?: string;
          media_url?: string | null;
          is_pinned?: boolean;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          author_id?: string;
          message?: string | null;
          body?: string | null;
          content?: string | null;
          update_type?: string;
          media_url?: string | null;
          is_pinned?: boolean;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'event_updates_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_updates_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_vendors: {
        Row: {
          id: string;
          event_id: string;
          name: string;
          category: string | null;
          description: string | null;
          logo_url: string | null;
          stall_number: string | null;
          menu_items: Json;
          contact: string | null;
          is_active: boolean;
          is_confirmed: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
          category?: string | null;
          description?: string | null;
          logo_url?: string | null;
          stall_number?: string | null;
          menu_items?: Json;
          contact?: string | null;
          is_active?: boolean;
          is_confirmed?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
          category?: string | null;
          description?: string | null;
          logo_url?: string | null;
          stall_number?: string | null;
          menu_items?: Json;
          contact?: string | null;
          is_active?: boolean;
          is_confirmed?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_vendors_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      event_vibes: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          identity_mode: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_vibes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_vibes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_views: {
        Row: {
          id: string;
          user_id: string;
          event_id: string;
          dwell_ms: number;
          opened: boolean;
          view_count: number;
          updated_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          event_id: string;
          dwell_ms?: number;
          opened?: boolean;
          view_count?: number;
          updated_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string;
          dwell_ms?: number;
          opened?: boolean;
          view_count?: number;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'event_views_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_views_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      event_waitlist: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          tier_id: string | null;
          joined_at: string;
          told_at: string | null;
          left_at: string | null;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          tier_id?: string | null;
          joined_at?: string;
          told_at?: string | null;
          left_at?: string | null;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          tier_id?: string | null;
          joined_at?: string;
          told_at?: string | null;
          left_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'event_waitlist_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'event_waitlist_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      events: {
        Row: {
          id: string;
          author_id: string;
          user_id: string | null;
          title: string;
          description: string | null;
          category: string | null;
          categories: string[];
          category_color: string | null;
          event_date: string | null;
          event_time: string | null;
          end_date: string | null;
          end_time: string | null;
          ends_on: string | null;
          more_days: number | null;
          date_time: string | null;
          start_time: string | null;
          date: string | null;
          venue_name: string | null;
          address: string | null;
          city: string | null;
          lat: number | null;
          lon: number | null;
          price: string | null;
          price_min: number | null;
          price_max: number | null;
          media: Json | null;
          media_urls: Json | null;
          cover_url: string | null;
          cover_image: string | null;
          image_url: string | null;
          poster_mode: boolean;
          host_name: string | null;
          organizer_name: string | null;
          contact_phone: string | null;
          contact_email: string | null;
          ticket_url: string | null;
          age_restriction: number | null;
          age_min: number | null;
          age_max: number | null;
          min_age: number | null;
          tags: Json | null;
          rsvp_tiers: Json | null;
          full_tiers: string[];
          schedule: Json | null;
          audience: Json | null;
          match_card: Json | null;
          power_backup: string | null;
          secret_act: string | null;
          secret_reveal_threshold: number | null;
          competition_id: string | null;
          sport_type: string | null;
          series_id: string | null;
          tour_stop_index: number | null;
          tour_stops: number | null;
          tour_cities: number | null;
          is_recurring: boolean;
          recurrence_type: string | null;
          recurrence_interval: number | null;
          recurrence_days: number[] | null;
          recurrence_dates: string[] | null;
          recurrence_end_date: string | null;
          next_occurrence: string | null;
          first_date: string | null;
          regular_day: string | null;
          next_event_id: string | null;
          capacity: number | null;
          max_attendees: number | null;
          is_sold_out: boolean;
          status: string;
          deleted_at: string | null;
          is_sample: boolean;
          is_verified: boolean;
          auto_flagged: boolean;
          auto_hidden: boolean;
          by_newcomer: boolean;
          stands_last: boolean;
          welcomes_newcomers: boolean;
          host_integrity: number | null;
          vibe_count: number;
          going: number;
          rsvp_count: number;
          reaction_count: number;
          reactions_summary: string | null;
          echo_count: number;
          here_count: number;
          touchdown_count: number;
          only_counted: boolean;
          new_since: string;
          created_at: string;
          updated_at: string;
        };
        Insert: {
          id?: string;
          author_id?: string;
          user_id?: string | null;
          title: string;
          description?: string | null;
          category?: string | null;
          categories?: string[];
          category_color?: string | null;
          event_date?: string | null;
          event_time?: string | null;
          end_date?: string | null;
          end_time?: string | null;
          ends_on?: string | null;
          more_days?: number | null;
          date_time?: string | null;
          start_time?: string | null;
          date?: string | null;
          venue_name?: string | null;
          address?: string | null;
          city?: string | null;
          lat?: number | null;
          lon?: number | null;
          price?: string | null;
          price_min?: number | null;
          price_max?: number | null;
          media?: Json | null;
          media_urls?: Json | null;
          cover_url?: string | null;
          cover_image?: string | null;
          image_url?: string | null;
          poster_mode?: boolean;
          host_name?: string | null;
          organizer_name?: string | null;
          contact_phone?: string | null;
          contact_email?: string | null;
          ticket_url?: string | null;
          age_restriction?: number | null;
          age_min?: number | null;
          age_max?: number | null;
          min_age?: number | null;
          tags?: Json | null;
          rsvp_tiers?: Json | null;
          full_tiers?: string[];
          schedule?: Json | null;
          audience?: Json | null;
          match_card?: Json | null;
          power_backup?: string | null;
          secret_act?: string | null;
          secret_reveal_threshold?: number | null;
          competition_id?: string | null;
          sport_type?: string | null;
          series_id?: string | null;
          tour_stop_index?: number | null;
          tour_stops?: number | null;
          tour_cities?: number | null;
          is_recurring?: boolean;
          recurrence_type?: string | null;
          recurrence_interval?: number | null;
          recurrence_days?: number[] | null;
          recurrence_dates?: string[] | null;
          recurrence_end_date?: string | null;
          next_occurrence?: string | null;
          first_date?: string | null;
          regular_day?: string | null;
          next_event_id?: string | null;
          capacity?: number | null;
          max_attendees?: number | null;
          is_sold_out?: boolean;
          status?: string;
          deleted_at?: string | null;
          is_sample?: boolean;
          is_verified?: boolean;
          auto_flagged?: boolean;
          auto_hidden?: boolean;
          by_newcomer?: boolean;
          stands_last?: boolean;
          welcomes_newcomers?: boolean;
          host_integrity?: number | null;
          vibe_count?: number;
          going?: number;
          rsvp_count?: number;
          reaction_count?: number;
          reactions_summary?: string | null;
          echo_count?: number;
          here_count?: number;
          touchdown_count?: number;
          only_counted?: boolean;
          new_since?: string;
          created_at?: string;
          updated_at?: string;
        };
        Update: {
          id?: string;
          author_id?: string;
          user_id?: string | null;
          title?: string;
          description?: string | null;
          category?: string | null;
          categories?: string[];
          category_color?: string | null;
          event_date?: string | null;
          event_time?: string | null;
          end_date?: string | null;
          end_time?: string | null;
          ends_on?: string | null;
          more_days?: number | null;
          date_time?: string | null;
          start_time?: string | null;
          date?: string | null;
          venue_name?: string | null;
          address?: string | null;
          city?: string | null;
          lat?: number | null;
          lon?: number | null;
          price?: string | null;
          price_min?: number | null;
          price_max?: number | null;
          media?: Json | null;
          media_urls?: Json | null;
          cover_url?: string | null;
          cover_image?: string | null;
          image_url?: string | null;
          poster_mode?: boolean;
          host_name?: string | null;
          organizer_name?: string | null;
          contact_phone?: string | null;
          contact_email?: string | null;
          ticket_url?: string | null;
          age_restriction?: number | null;
          age_min?: number | null;
          age_max?: number | null;
          min_age?: number | null;
          tags?: Json | null;
          rsvp_tiers?: Json | null;
          full_tiers?: string[];
          schedule?: Json | null;
          audience?: Json | null;
          match_card?: Json | null;
          power_backup?: string | null;
          secret_act?: string | null;
          secret_reveal_threshold?: number | null;
          competition_id?: string | null;
          sport_type?: string | null;
          series_id?: string | null;
          tour_stop_index?: number | null;
          tour_stops?: number | null;
          tour_cities?: number | null;
          is_recurring?: boolean;
          recurrence_type?: string | null;
          recurrence_interval?: number | null;
          recurrence_days?: number[] | null;
          recurrence_dates?: string[] | null;
          recurrence_end_date?: string | null;
          next_occurrence?: string | null;
          first_date?: string | null;
          regular_day?: string | null;
          next_event_id?: string | null;
          capacity?: number | null;
          max_attendees?: number | null;
          is_sold_out?: boolean;
          status?: string;
          deleted_at?: string | null;
          is_sample?: boolean;
          is_verified?: boolean;
          auto_flagged?: boolean;
          auto_hidden?: boolean;
          by_newcomer?: boolean;
          stands_last?: boolean;
          welcomes_newcomers?: boolean;
          host_integrity?: number | null;
          vibe_count?: number;
          going?: number;
          rsvp_count?: number;
          reaction_count?: number;
          reactions_summary?: string | null;
          echo_count?: number;
          here_count?: number;
          touchdown_count?: number;
          only_counted?: boolean;
          new_since?: string;
          created_at?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'events_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'events_competition_id_fkey';
            columns: ['competition_id'];
            isOneToOne: false;
            referencedRelation: 'competitions';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'events_next_event_id_fkey';
            columns: ['next_event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      follows: {
        Row: {
          id: string;
          follower_id: string;
          following_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          follower_id: string;
          following_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          follower_id?: string;
          following_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'follows_follower_id_fkey';
            columns: ['follower_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'follows_following_id_fkey';
            columns: ['following_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      gift_registry: {
        Row: {
          id: string;
          name: string;
          tier: string;
          coin_cost: number;
          is_active: boolean;
        };
        Insert: {
          id?: string;
          name: string;
          tier?: string;
          coin_cost: number;
          is_active?: boolean;
        };
        Update: {
          id?: string;
          name?: string;
          tier?: string;
          coin_cost?: number;
          is_active?: boolean;
        };
        Relationships: [];
      };
      gig_acceptances: {
        Row: {
          id: string;
          gig_id: string;
          worker_id: string;
          worker_name: string | null;
          status: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          gig_id: string;
          worker_id?: string;
          worker_name?: string | null;
          status?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          gig_id?: string;
          worker_id?: string;
          worker_name?: string | null;
          status?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'gig_acceptances_gig_id_fkey';
            columns: ['gig_id'];
            isOneToOne: false;
            referencedRelation: 'gig_posts';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'gig_acceptances_worker_id_fkey';
            columns: ['worker_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      gig_posts: {
        Row: {
          id: string;
          user_id: string;
          title: string;
          description: string;
          category: string;
          pay_rands: number | null;
          time_window: string;
          active: boolean;
          tab: string | null;
          distance_km: number | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string;
          title: string;
          description?: string;
          category?: string;
          pay_rands?: number | null;
          time_window?: string;
          active?: boolean;
          tab?: string | null;
          distance_km?: number | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string;
          title?: string;
          description?: string;
          category?: string;
          pay_rands?: number | null;
          time_window?: string;
          active?: boolean;
          tab?: string | null;
          distance_km?: number | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'gig_posts_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      global_economy_params: {
        Row: {
          id: number;
          vibe_tax_rate: number;
        };
        Insert: {
          id?: number;
          vibe_tax_rate?: number;
        };
        Update: {
          id?: number;
          vibe_tax_rate?: number;
        };
        Relationships: [];
      };
      governance_proposals: {
        Row: {
          id: string;
          title: string;
          description: string | null;
          status: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          title: string;
          description?: string | null;
          status?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          title?: string;
          description?: string | null;
          status?: string;
          created_at?: string;
        };
        Relationships: [];
      };
      governance_votes: {
        Row: {
          id: string;
          user_id: string;
          proposal_id: string;
          vote: string;
          weight: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id?: string;
          proposal_id: string;
          vote: string;
          weight?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          proposal_id?: string;
          vote?: string;
          weight?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'governance_votes_proposal_id_fkey';
            columns: ['proposal_id'];
            isOneToOne: false;
            referencedRelation: 'governance_proposals';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'governance_votes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      live_checkins: {
        Row: {
          id: string;
          user_id: string;
          event_id: string;
          lat: number | null;
          lon: number | null;
          checked_in_at: string;
          expires_at: string | null;
          identity_mode: string | null;
          is_located: boolean;
          created_at: string;
          username: string | null;
          avatar_url: string | null;
        };
        Insert: {
          id?: string;
          user_id?: string;
          event_id: string;
          lat?: number | null;
          lon?: number | null;
          checked_in_at?: string;
          expires_at?: string | null;
          identity_mode?: string | null;
          is_located?: boolean;
          created_at?: string;
          username?: string | null;
          avatar_url?: string | null;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string;
          lat?: number | null;
          lon?: number | null;
          checked_in_at?: string;
          expires_at?: string | null;
          identity_mode?: string | null;
          is_located?: boolean;
          created_at?: string;
          username?: string | null;
          avatar_url?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'live_checkins_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'live_checkins_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      match_predictions: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          match_id: string | null;
          predicted_side: string;
          predicted_label: string | null;
          predicted_team_id: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id: string;
          match_id?: string | null;
          predicted_side: string;
          predicted_label?: string | null;
          predicted_team_id?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          match_id?: string | null;
          predicted_side?: string;
          predicted_label?: string | null;
          predicted_team_id?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'match_predictions_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'match_predictions_match_id_fkey';
            columns: ['match_id'];
            isOneToOne: false;
            referencedRelation: 'sport_matches';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'match_predictions_predicted_team_id_fkey';
            columns: ['predicted_team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'match_predictions_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      media_likes: {
        Row: {
          id: string;
          media_url: string;
          user_id: string;
          event_id: string | null;
          identity_mode: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          media_url: string;
          user_id?: string;
          event_id?: string | null;
          identity_mode?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          media_url?: string;
          user_id?: string;
          event_id?: string | null;
          identity_mode?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'media_likes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'media_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      messages: {
        Row: {
          id: string;
          sender_id: string;
          recipient_id: string;
          body: string | null;
          message_type: string;
          media_url: string | null;
          parent_id: string | null;
          event_id: string | null;
          latitude: number | null;
          longitude: number | null;
          is_request: boolean;
          request_accepted: boolean;
          delivered_at: string | null;
          read_at: string | null;
          deleted_at: string | null;
          reaction: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          sender_id?: string;
          recipient_id: string;
          body?: string | null;
          message_type?: string;
          media_url?: string | null;
          parent_id?: string | null;
          event_id?: string | null;
          latitude?: number | null;
          longitude?: number | null;
          is_request?: boolean;
          request_accepted?: boolean;
          delivered_at?: string | null;
          read_at?: string | null;
          deleted_at?: string | null;
          reaction?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          sender_id?: string;
          recipient_id?: string;
          body?: string | null;
          message_type?: string;
          media_url?: string | null;
          parent_id?: string | null;
          event_id?: string | null;
          latitude?: number | null;
          longitude?: number | null;
          is_request?: boolean;
          request_accepted?: boolean;
          delivered_at?: string | null;
          read_at?: string | null;
          deleted_at?: string | null;
          reaction?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'messages_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'messages_parent_id_fkey';
            columns: ['parent_id'];
            isOneToOne: false;
            referencedRelation: 'messages';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'messages_recipient_id_fkey';
            columns: ['recipient_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'messages_sender_id_fkey';
            columns: ['sender_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      muted_users: {
        Row: {
          id: string;
          user_id: string;
          muted_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          muted_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          muted_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'muted_users_muted_id_fkey';
            columns: ['muted_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'muted_users_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      notifications: {
        Row: {
          id: string;
          recipient_id: string;
          actor_id: string | null;
          event_id: string | null;
          type: string;
          subject_id: string | null;
          title: string;
          body: string;
          data: Json;
          read: boolean;
          is_silent: boolean;
          pushed_at: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          recipient_id: string;
          actor_id?: string | null;
          event_id?: string | null;
          type: string;
          subject_id?: string | null;
          title?: string;
          body?: string;
          data?: Json;
          read?: boolean;
          is_silent?: boolean;
          pushed_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          recipient_id?: string;
          actor_id?: string | null;
          event_id?: string | null;
          type?: string;
          subject_id?: string | null;
          title?: string;
          body?: string;
          data?: Json;
          read?: boolean;
          is_silent?: boolean;
          pushed_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'notifications_actor_id_fkey';
            columns: ['actor_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'notifications_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'notifications_recipient_id_fkey';
            columns: ['recipient_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      own_removals: {
        Row: {
          user_id: string;
          removed_at: string;
        };
        Insert: {
          user_id: string;
          removed_at?: string;
        };
        Update: {
          user_id?: string;
          removed_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'own_removals_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      path_stars: {
        Row: {
          id: string;
          from_user_id: string;
          to_user_id: string;
          event_id: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          from_user_id: string;
          to_user_id: string;
          event_id?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          from_user_id?: string;
          to_user_id?: string;
          event_id?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'path_stars_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'path_stars_from_user_id_fkey';
            columns: ['from_user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'path_stars_to_user_id_fkey';
            columns: ['to_user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      path_traces: {
        Row: {
          id: string;
          user_id: string;
          lat: number;
          lon: number;
          note: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          lat: number;
          lon: number;
          note?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          lat?: number;
          lon?: number;
          note?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'path_traces_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      paths: {
        Row: {
          id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'paths_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      player_career_stats: {
        Row: {
          id: string;
          user_id: string;
          sport_type: string;
          goals: number;
          assists: number;
          yellow_cards: number;
          red_cards: number;
          matches_count: number;
          last_updated: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          sport_type: string;
          goals?: number;
          assists?: number;
          yellow_cards?: number;
          red_cards?: number;
          matches_count?: number;
          last_updated?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          sport_type?: string;
          goals?: number;
          assists?: number;
          yellow_cards?: number;
          red_cards?: number;
          matches_count?: number;
          last_updated?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'player_career_stats_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      player_followers: {
        Row: {
          id: string;
          player_id: string;
          follower_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          player_id: string;
          follower_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          player_id?: string;
          follower_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'player_followers_follower_id_fkey';
            columns: ['follower_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_followers_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
        ];
      };
      player_match_ratings: {
        Row: {
          id: string;
          player_id: string;
          match_id: string | null;
          event_id: string | null;
          rater_id: string;
          rating: number;
          note: string | null;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          player_id: string;
          match_id?: string | null;
          event_id?: string | null;
          rater_id?: string;
          rating: number;
          note?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          player_id?: string;
          match_id?: string | null;
          event_id?: string | null;
          rater_id?: string;
          rating?: number;
          note?: string | null;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'player_match_ratings_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_match_ratings_match_id_fkey';
            columns: ['match_id'];
            isOneToOne: false;
            referencedRelation: 'sport_matches';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_match_ratings_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_match_ratings_rater_id_fkey';
            columns: ['rater_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      player_season_stats: {
        Row: {
          id: string;
          player_id: string;
          season_id: string | null;
          competition_id: string | null;
          club_id: string | null;
          appearances: number;
          goals: number;
          assists: number;
          avg_rating: number | null;
          updated_at: string;
        };
        Insert: {
          id?: string;
          player_id: string;
          season_id?: string | null;
          competition_id?: string | null;
          club_id?: string | null;
          appearances?: number;
          goals?: number;
          assists?: number;
          avg_rating?: number | null;
          updated_at?: string;
        };
        Update: {
          id?: string;
          player_id?: string;
          season_id?: string | null;
          competition_id?: string | null;
          club_id?: string | null;
          appearances?: number;
          goals?: number;
          assists?: number;
          avg_rating?: number | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'player_season_stats_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_season_stats_competition_id_fkey';
            columns: ['competition_id'];
            isOneToOne: false;
            referencedRelation: 'competitions';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_season_stats_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_season_stats_season_id_fkey';
            columns: ['season_id'];
            isOneToOne: false;
            referencedRelation: 'seasons';
            referencedColumns: ['id'];
          },
        ];
      };
      player_team_spells: {
        Row: {
          id: string;
          player_id: string;
          club_id: string | null;
          season_id: string | null;
          joined_at: string | null;
          left_at: string | null;
          club_name: string | null;
          position: string | null;
          shirt_number: number | null;
          is_current: boolean;
        };
        Insert: {
          id?: string;
          player_id: string;
          club_id?: string | null;
          season_id?: string | null;
          joined_at?: string | null;
          left_at?: string | null;
          club_name?: string | null;
          position?: string | null;
          shirt_number?: number | null;
          is_current?: boolean;
        };
        Update: {
          id?: string;
          player_id?: string;
          club_id?: string | null;
          season_id?: string | null;
          joined_at?: string | null;
          left_at?: string | null;
          club_name?: string | null;
          position?: string | null;
          shirt_number?: number | null;
          is_current?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'player_team_spells_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_team_spells_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'player_team_spells_season_id_fkey';
            columns: ['season_id'];
            isOneToOne: false;
            referencedRelation: 'seasons';
            referencedColumns: ['id'];
          },
        ];
      };
      players: {
        Row: {
          id: string;
          full_name: string;
          known_as: string | null;
          own_full_name: string | null;
          own_known_as: string | null;
          category: string | null;
          sport_type: string | null;
          headline: string | null;
          primary_position: string | null;
          nationality: string | null;
          own_region: string | null;
          own_photo_url: string | null;
          date_of_birth: string | null;
          age: number | null;
          is_young: boolean;
          region: string | null;
          photo_url: string | null;
          user_id: string | null;
          claimer_id: string | null;
          is_claimed: boolean;
          created_by: string | null;
          author_id: string | null;
          metrics: Json;
          current_club_id: string | null;
          is_verified: boolean;
          career_goals: number;
          career_assists: number;
          career_apps: number;
          career_rating: number;
          career_events: number;
          career_awards: number;
          follower_count: number;
          rater_count: number;
          was_seen: boolean;
          is_rated: boolean;
          created_at: string;
          updated_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          full_name: string;
          known_as?: string | null;
          own_full_name?: string | null;
          own_known_as?: string | null;
          category?: string | null;
          sport_type?: string | null;
          headline?: string | null;
          primary_position?: string | null;
          nationality?: string | null;
          own_region?: string | null;
          own_photo_url?: string | null;
          date_of_birth?: string | null;
          age?: number | null;
          is_young?: boolean;
          region?: never;
          photo_url?: never;
          user_id?: string | null;
          claimer_id?: never;
          is_claimed?: never;
          created_by?: string | null;
          author_id?: never;
          metrics?: Json;
          current_club_id?: string | null;
          is_verified?: boolean;
          career_goals?: number;
          career_assists?: number;
          career_apps?: number;
          career_rating?: number;
          career_events?: number;
          career_awards?: number;
          follower_count?: number;
          rater_count?: number;
          was_seen?: boolean;
          is_rated?: never;
          created_at?: string;
          updated_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          full_name?: string;
          known_as?: string | null;
          own_full_name?: string | null;
          own_known_as?: string | null;
          category?: string | null;
          sport_type?: string | null;
          headline?: string | null;
          primary_position?: string | null;
          nationality?: string | null;
          own_region?: string | null;
          own_photo_url?: string | null;
          date_of_birth?: string | null;
          age?: number | null;
          is_young?: boolean;
          region?: never;
          photo_url?: never;
          user_id?: string | null;
          claimer_id?: never;
          is_claimed?: never;
          created_by?: string | null;
          author_id?: never;
          metrics?: Json;
          current_club_id?: string | null;
          is_verified?: boolean;
          career_goals?: number;
          career_assists?: number;
          career_apps?: number;
          career_rating?: number;
          career_events?: number;
          career_awards?: number;
          follower_count?: number;
          rater_count?: number;
          was_seen?: boolean;
          is_rated?: never;
          created_at?: string;
          updated_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'players_current_club_id_fkey';
            columns: ['current_club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'players_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      profile_edits: {
        Row: {
          user_id: string;
          updated_at: string;
        };
        Insert: {
          user_id: string;
          updated_at: string;
        };
        Update: {
          user_id?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'profile_edits_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      profile_signals: {
        Row: {
          user_id: string;
          is_online: boolean;
          last_seen: string | null;
          is_beacon_active: boolean;
          beacon_expires_at: string | null;
          is_farewell: boolean;
        };
        Insert: {
          user_id: string;
          is_online?: boolean;
          last_seen?: string | null;
          is_beacon_active?: boolean;
          beacon_expires_at?: string | null;
          is_farewell?: boolean;
        };
        Update: {
          user_id?: string;
          is_online?: boolean;
          last_seen?: string | null;
          is_beacon_active?: boolean;
          beacon_expires_at?: string | null;
          is_farewell?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'profile_signals_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      profiles: {
        Row: {
          id: string;
          username: string;
          display_name: string | null;
          avatar_url: string | null;
          cover_url: string | null;
          bio: string | null;
          location: string | null;
          city: string | null;
          interests: string[];
          career_title: string | null;
          career_description: string | null;
          looks_description: string | null;
          gender: string | null;
          hair_style: string | null;
          body_type: string | null;
          skin_tone: string | null;
          outfit_vibe: string | null;
          age_range: string | null;
          profile_gallery: string[];
          writing_style: string | null;
          is_verified: boolean;
          is_online: boolean;
          last_seen: string | null;
          identity_mode: string;
          is_beacon_active: boolean;
          beacon_expires_at: string | null;
          is_discoverable: boolean;
          share_events: boolean;
          show_online: boolean;
          vibe_score: number;
          social_integrity_score: number;
          followers_count: number;
          created_at: string;
          updated_at: string;
          real_name: string | null;
          email: string | null;
          first_name: string | null;
          surname: string | null;
          clan_name: string | null;
          home_village: string | null;
          languages: string[];
          community_tags: string[];
          siblings: Json;
          emergency_contacts: Json;
          birth_date: string | null;
          birth_year: number | null;
          age: number | null;
          lat: number | null;
          lon: number | null;
          country: string | null;
          suburb: string | null;
          address: string | null;
          home_base: string | null;
          website: string | null;
          looking_for: string | null;
          preferred_areas: string | null;
          theme_id: string | null;
          push_token: string | null;
          wants_email: boolean;
          wants_discovery: boolean;
          terms_version: string | null;
          terms_accepted_at: string | null;
          email_confirmed: boolean;
          confirm_later: boolean;
          role: string | null;
          xp: number;
          current_streak: number;
          last_active: string | null;
          last_active_at: string | null;
          badges: string[];
          vibe_coins: number;
          reputation_status: string;
          wallet_balance: number;
          last_mint_at: string | null;
          base_trust_index: number;
          referral_code: string | null;
          referral_count: number;
          own_score: number;
          before_panic: Json | null;
          deletion_requested_at: string | null;
          deleted_at: string | null;
          has_works: boolean;
          is_in_sight: boolean;
        };
        Insert: {
          id: string;
          username: string;
          display_name?: string | null;
          avatar_url?: string | null;
          cover_url?: string | null;
          bio?: string | null;
          location?: string | null;
          city?: string | null;
          interests?: string[];
          career_title?: string | null;
          career_description?: string | null;
          looks_description?: string | null;
          gender?: string | null;
          hair_style?: string | null;
          body_type?: string | null;
          skin_tone?: string | null;
          outfit_vibe?: string | null;
          age_range?: string | null;
          profile_gallery?: string[];
          writing_style?: string | null;
          is_verified?: boolean;
          is_online?: boolean;
          last_seen?: string | null;
          identity_mode?: string;
          is_beacon_active?: boolean;
          beacon_expires_at?: string | null;
          is_discoverable?: boolean;
          share_events?: boolean;
          show_online?: boolean;
          vibe_score?: number;
          social_integrity_score?: number;
          followers_count?: number;
          created_at?: string;
          updated_at?: string;
          real_name?: string | null;
          email?: string | null;
          first_name?: string | null;
          surname?: string | null;
          clan_name?: string | null;
          home_village?: string | null;
          languages?: string[];
          community_tags?: string[];
          siblings?: Json;
          emergency_contacts?: Json;
          birth_date?: string | null;
          birth_year?: number | null;
          age?: number | null;
          lat?: number | null;
          lon?: number | null;
          country?: string | null;
          suburb?: string | null;
          address?: string | null;
          home_base?: string | null;
          website?: string | null;
          looking_for?: string | null;
          preferred_areas?: string | null;
          theme_id?: string | null;
          push_token?: string | null;
          wants_email?: boolean;
          wants_discovery?: boolean;
          terms_version?: string | null;
          terms_accepted_at?: string | null;
          email_confirmed?: boolean;
          confirm_later?: boolean;
          role?: string | null;
          xp?: number;
          current_streak?: number;
          last_active?: string | null;
          last_active_at?: string | null;
          badges?: string[];
          vibe_coins?: number;
          reputation_status?: string;
          wallet_balance?: number;
          last_mint_at?: string | null;
          base_trust_index?: number;
          referral_code?: string | null;
          referral_count?: number;
          own_score?: number;
          before_panic?: Json | null;
          deletion_requested_at?: string | null;
          deleted_at?: string | null;
          has_works?: boolean;
          is_in_sight?: never;
        };
        Update: {
          id?: string;
          username?: string;
          display_name?: string | null;
          avatar_url?: string | null;
          cover_url?: string | null;
          bio?: string | null;
          location?: string | null;
          city?: string | null;
          interests?: string[];
          career_title?: string | null;
          career_description?: string | null;
          looks_description?: string | null;
          gender?: string | null;
          hair_style?: string | null;
          body_type?: string | null;
          skin_tone?: string | null;
          outfit_vibe?: string | null;
          age_range?: string | null;
          profile_gallery?: string[];
          writing_style?: string | null;
          is_verified?: boolean;
          is_online?: boolean;
          last_seen?: string | null;
          identity_mode?: string;
          is_beacon_active?: boolean;
          beacon_expires_at?: string | null;
          is_discoverable?: boolean;
          share_events?: boolean;
          show_online?: boolean;
          vibe_score?: number;
          social_integrity_score?: number;
          followers_count?: number;
          created_at?: string;
          updated_at?: string;
          real_name?: string | null;
          email?: string | null;
          first_name?: string | null;
          surname?: string | null;
          clan_name?: string | null;
          home_village?: string | null;
          languages?: string[];
          community_tags?: string[];
          siblings?: Json;
          emergency_contacts?: Json;
          birth_date?: string | null;
          birth_year?: number | null;
          age?: number | null;
          lat?: number | null;
          lon?: number | null;
          country?: string | null;
          suburb?: string | null;
          address?: string | null;
          home_base?: string | null;
          website?: string | null;
          looking_for?: string | null;
          preferred_areas?: string | null;
          theme_id?: string | null;
          push_token?: string | null;
          wants_email?: boolean;
          wants_discovery?: boolean;
          terms_version?: string | null;
          terms_accepted_at?: string | null;
          email_confirmed?: boolean;
          confirm_later?: boolean;
          role?: string | null;
          xp?: number;
          current_streak?: number;
          last_active?: string | null;
          last_active_at?: string | null;
          badges?: string[];
          vibe_coins?: number;
          reputation_status?: string;
          wallet_balance?: number;
          last_mint_at?: string | null;
          base_trust_index?: number;
          referral_code?: string | null;
          referral_count?: number;
          own_score?: number;
          before_panic?: Json | null;
          deletion_requested_at?: string | null;
          deleted_at?: string | null;
          has_works?: boolean;
          is_in_sight?: never;
        };
        Relationships: [];
      };
      pulse_requests: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          content: string;
          vote_count: number;
          is_live: boolean;
          created_at: string;
          stands_last: boolean;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          content: string;
          vote_count?: number;
          is_live?: boolean;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          content?: string;
          vote_count?: number;
          is_live?: boolean;
          created_at?: string;
          stands_last?: boolean;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'pulse_requests_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'pulse_requests_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      pulse_votes: {
        Row: {
          id: string;
          request_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          request_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          request_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'pulse_votes_request_id_fkey';
            columns: ['request_id'];
            isOneToOne: false;
            referencedRelation: 'pulse_requests';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'pulse_votes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reel_comment_likes: {
        Row: {
          id: string;
          comment_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          comment_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          comment_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reel_comment_likes_comment_id_fkey';
            columns: ['comment_id'];
            isOneToOne: false;
            referencedRelation: 'reel_comments';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reel_comment_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reel_comments: {
        Row: {
          id: string;
          reel_id: string;
          user_id: string;
          body: string;
          like_count: number;
          created_at: string;
          identity_mode: string | null;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          reel_id: string;
          user_id?: string;
          body: string;
          like_count?: number;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          reel_id?: string;
          user_id?: string;
          body?: string;
          like_count?: number;
          created_at?: string;
          identity_mode?: string | null;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'reel_comments_reel_id_fkey';
            columns: ['reel_id'];
            isOneToOne: false;
            referencedRelation: 'reels';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reel_comments_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reel_likes: {
        Row: {
          id: string;
          reel_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          reel_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          reel_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reel_likes_reel_id_fkey';
            columns: ['reel_id'];
            isOneToOne: false;
            referencedRelation: 'reels';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reel_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reel_reports: {
        Row: {
          id: string;
          reel_id: string;
          reporter_id: string | null;
          gone_as: string | null;
          reason: string;
          counts: boolean;
          resolved_at: string | null;
          overruled: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          reel_id: string;
          reporter_id?: string | null;
          gone_as?: string | null;
          reason: string;
          counts?: boolean;
          resolved_at?: string | null;
          overruled?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          reel_id?: string;
          reporter_id?: string | null;
          gone_as?: string | null;
          reason?: string;
          counts?: boolean;
          resolved_at?: string | null;
          overruled?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reel_reports_reel_id_fkey';
            columns: ['reel_id'];
            isOneToOne: false;
            referencedRelation: 'reels';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reel_reports_reporter_id_fkey';
            columns: ['reporter_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reel_views: {
        Row: {
          id: string;
          reel_id: string;
          viewer_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          reel_id: string;
          viewer_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          reel_id?: string;
          viewer_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reel_views_reel_id_fkey';
            columns: ['reel_id'];
            isOneToOne: false;
            referencedRelation: 'reels';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reel_views_viewer_id_fkey';
            columns: ['viewer_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reels: {
        Row: {
          id: string;
          user_id: string;
          caption: string | null;
          media_url: string;
          media_type: string;
          thumbnail_url: string | null;
          cover_url: string | null;
          sound_name: string | null;
          event_id: string | null;
          event_title: string | null;
          visibility: string | null;
          metadata: Json | null;
          min_age: number | null;
          auto_flagged: boolean;
          auto_hidden: boolean;
          is_deleted: boolean;
          deleted_at: string | null;
          like_count: number;
          comment_count: number;
          view_count: number;
          identity_mode: string | null;
          withheld: boolean;
          created_at: string;
          stands_last: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string;
          caption?: string | null;
          media_url: string;
          media_type?: string;
          thumbnail_url?: string | null;
          cover_url?: string | null;
          sound_name?: string | null;
          event_id?: string | null;
          event_title?: string | null;
          visibility?: string | null;
          metadata?: Json | null;
          min_age?: number | null;
          auto_flagged?: boolean;
          auto_hidden?: boolean;
          is_deleted?: boolean;
          deleted_at?: string | null;
          like_count?: number;
          comment_count?: number;
          view_count?: number;
          identity_mode?: string | null;
          withheld?: boolean;
          created_at?: string;
          stands_last?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string;
          caption?: string | null;
          media_url?: string;
          media_type?: string;
          thumbnail_url?: string | null;
          cover_url?: string | null;
          sound_name?: string | null;
          event_id?: string | null;
          event_title?: string | null;
          visibility?: string | null;
          metadata?: Json | null;
          min_age?: number | null;
          auto_flagged?: boolean;
          auto_hidden?: boolean;
          is_deleted?: boolean;
          deleted_at?: string | null;
          like_count?: number;
          comment_count?: number;
          view_count?: number;
          identity_mode?: string | null;
          withheld?: boolean;
          created_at?: string;
          stands_last?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'reels_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'reels_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      reports: {
        Row: {
          id: string;
          reporter_id: string | null;
          gone_as: string | null;
          target_id: string;
          target_type: string;
          reason: string;
          details: string | null;
          counts: boolean;
          resolved_at: string | null;
          overruled: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          reporter_id?: string | null;
          gone_as?: string | null;
          target_id: string;
          target_type: string;
          reason: string;
          details?: string | null;
          counts?: boolean;
          resolved_at?: string | null;
          overruled?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          reporter_id?: string | null;
          gone_as?: string | null;
          target_id?: string;
          target_type?: string;
          reason?: string;
          details?: string | null;
          counts?: boolean;
          resolved_at?: string | null;
          overruled?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'reports_reporter_id_fkey';
            columns: ['reporter_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      route_joins: {
        Row: {
          id: string;
          route_id: string;
          user_id: string;
          active: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          route_id: string;
          user_id?: string;
          active?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          route_id?: string;
          user_id?: string;
          active?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'route_joins_route_id_fkey';
            columns: ['route_id'];
            isOneToOne: false;
            referencedRelation: 'routes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'route_joins_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      route_steps: {
        Row: {
          id: string;
          route_id: string;
          event_id: string;
          step_order: number;
          arrival_time: string | null;
        };
        Insert: {
          id?: string;
          route_id: string;
          event_id: string;
          step_order?: number;
          arrival_time?: string | null;
        };
        Update: {
          id?: string;
          route_id?: string;
          event_id?: string;
          step_order?: number;
          arrival_time?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'route_steps_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'route_steps_route_id_fkey';
            columns: ['route_id'];
            isOneToOne: false;
            referencedRelation: 'routes';
            referencedColumns: ['id'];
          },
        ];
      };
      routes: {
        Row: {
          id: string;
          user_id: string;
          title: string;
          description: string | null;
          color: string;
          steps: Json | null;
          stops: Json | null;
          author: string | null;
          author_avatar: string | null;
          vibe_score: number | null;
          join_count: number;
          active: boolean;
          created_at: string;
          stands_last: boolean;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string;
          title: string;
          description?: string | null;
          color?: string;
          steps?: Json | null;
          stops?: Json | null;
          author?: string | null;
          author_avatar?: string | null;
          vibe_score?: number | null;
          join_count?: number;
          active?: boolean;
          created_at?: string;
          stands_last?: boolean;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string;
          title?: string;
          description?: string | null;
          color?: string;
          steps?: Json | null;
          stops?: Json | null;
          author?: string | null;
          author_avatar?: string | null;
          vibe_score?: number | null;
          join_count?: number;
          active?: boolean;
          created_at?: string;
          stands_last?: boolean;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'routes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      saved_events: {
        Row: {
          id: string;
          user_id: string;
          event_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id?: string;
          event_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          event_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'saved_events_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'saved_events_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      saved_reels: {
        Row: {
          id: string;
          reel_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          reel_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          reel_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'saved_reels_reel_id_fkey';
            columns: ['reel_id'];
            isOneToOne: false;
            referencedRelation: 'reels';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'saved_reels_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      seasons: {
        Row: {
          id: string;
          competition_id: string;
          name: string;
          is_current: boolean;
        };
        Insert: {
          id?: string;
          competition_id: string;
          name: string;
          is_current?: boolean;
        };
        Update: {
          id?: string;
          competition_id?: string;
          name?: string;
          is_current?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'seasons_competition_id_fkey';
            columns: ['competition_id'];
            isOneToOne: false;
            referencedRelation: 'competitions';
            referencedColumns: ['id'];
          },
        ];
      };
      security_logs: {
        Row: {
          id: string;
          user_id: string | null;
          event_type: string | null;
          event: string | null;
          details: Json;
          ip_address: string | null;
          user_agent: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id?: string | null;
          event_type?: string | null;
          event?: string | null;
          details?: Json;
          ip_address?: string | null;
          user_agent?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string | null;
          event_type?: string | null;
          event?: string | null;
          details?: Json;
          ip_address?: string | null;
          user_agent?: string | null;
          created_at?: string;
        };
        Relationships: [];
      };
      service_bookings: {
        Row: {
          id: string;
          client_id: string | null;
          provider_id: string | null;
          client_key: string;
          client_name: string | null;
          provider_name: string | null;
          service_node_id: string | null;
          service_type: string | null;
          cargo_type: string | null;
          pickup_address: string | null;
          dropoff_address: string | null;
          scheduled_at: string | null;
          amount_cents: number;
          estimated_price: number | null;
          status: string;
          created_at: string;
          completed_at: string | null;
          paid_at: string | null;
          credited_at: string | null;
          sis_release_at: string | null;
          sis_release: number | null;
          sis_review_at: string | null;
          sis_review: number | null;
          xp_at: string | null;
        };
        Insert: {
          id?: string;
          client_id?: string | null;
          provider_id?: string | null;
          client_key?: string;
          client_name?: string | null;
          provider_name?: string | null;
          service_node_id?: string | null;
          service_type?: string | null;
          cargo_type?: string | null;
          pickup_address?: string | null;
          dropoff_address?: string | null;
          scheduled_at?: string | null;
          amount_cents?: number;
          estimated_price?: number | null;
          status?: string;
          created_at?: string;
          completed_at?: string | null;
          paid_at?: string | null;
          credited_at?: string | null;
          sis_release_at?: string | null;
          sis_release?: number | null;
          sis_review_at?: string | null;
          sis_review?: number | null;
          xp_at?: string | null;
        };
        Update: {
          id?: string;
          client_id?: string | null;
          provider_id?: string | null;
          client_key?: string;
          client_name?: string | null;
          provider_name?: string | null;
          service_node_id?: string | null;
          service_type?: string | null;
          cargo_type?: string | null;
          pickup_address?: string | null;
          dropoff_address?: string | null;
          scheduled_at?: string | null;
          amount_cents?: number;
          estimated_price?: number | null;
          status?: string;
          created_at?: string;
          completed_at?: string | null;
          paid_at?: string | null;
          credited_at?: string | null;
          sis_release_at?: string | null;
          sis_release?: number | null;
          sis_review_at?: string | null;
          sis_review?: number | null;
          xp_at?: string | null;
        };
        Relationships: [
          {
            foreignKeyName: 'service_bookings_client_id_fkey';
            columns: ['client_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'service_bookings_provider_id_fkey';
            columns: ['provider_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'service_bookings_service_node_id_fkey';
            columns: ['service_node_id'];
            isOneToOne: false;
            referencedRelation: 'service_nodes';
            referencedColumns: ['id'];
          },
        ];
      };
      service_nodes: {
        Row: {
          id: string;
          user_id: string;
          service_type: string | null;
          price_min: number | null;
          price_max: number | null;
          available: boolean;
          is_complete: boolean;
          tab: string | null;
          distance_km: number | null;
          created_at: string;
          updated_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string;
          service_type?: string | null;
          price_min?: number | null;
          price_max?: number | null;
          available?: boolean;
          is_complete?: never;
          tab?: string | null;
          distance_km?: number | null;
          created_at?: string;
          updated_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string;
          service_type?: string | null;
          price_min?: number | null;
          price_max?: number | null;
          available?: boolean;
          is_complete?: never;
          tab?: string | null;
          distance_km?: number | null;
          created_at?: string;
          updated_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'service_nodes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      service_reviews: {
        Row: {
          id: string;
          booking_id: string;
          provider_id: string | null;
          reviewer_id: string | null;
          rating: number;
          comment: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          booking_id: string;
          provider_id?: string | null;
          reviewer_id?: string | null;
          rating: number;
          comment?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          booking_id?: string;
          provider_id?: string | null;
          reviewer_id?: string | null;
          rating?: number;
          comment?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'service_reviews_booking_id_fkey';
            columns: ['booking_id'];
            isOneToOne: true;
            referencedRelation: 'service_bookings';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'service_reviews_provider_id_fkey';
            columns: ['provider_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'service_reviews_reviewer_id_fkey';
            columns: ['reviewer_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_athletes: {
        Row: {
          id: string;
          event_id: string;
          team_id: string | null;
          player_id: string | null;
          user_id: string | null;
          group_id: string | null;
          name: string;
          seed: number | null;
          bib_number: string | null;
          photo_url: string | null;
          nationality: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          team_id?: string | null;
          player_id?: string | null;
          user_id?: string | null;
          group_id?: string | null;
          name: string;
          seed?: number | null;
          bib_number?: string | null;
          photo_url?: string | null;
          nationality?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          team_id?: string | null;
          player_id?: string | null;
          user_id?: string | null;
          group_id?: string | null;
          name?: string;
          seed?: number | null;
          bib_number?: string | null;
          photo_url?: string | null;
          nationality?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_athletes_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_athletes_group_id_fkey';
            columns: ['group_id'];
            isOneToOne: false;
            referencedRelation: 'sport_groups';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_athletes_player_id_fkey';
            columns: ['player_id'];
            isOneToOne: false;
            referencedRelation: 'players';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_athletes_team_id_fkey';
            columns: ['team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_athletes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_event_followers: {
        Row: {
          id: string;
          event_id: string;
          user_id: string;
          team_id: string | null;
          notify_goals: boolean;
          notify_results: boolean;
          notify_fixtures: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          user_id?: string;
          team_id?: string | null;
          notify_goals?: boolean;
          notify_results?: boolean;
          notify_fixtures?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          user_id?: string;
          team_id?: string | null;
          notify_goals?: boolean;
          notify_results?: boolean;
          notify_fixtures?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_event_followers_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_event_followers_team_id_fkey';
            columns: ['team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_event_followers_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_groups: {
        Row: {
          id: string;
          event_id: string;
          name: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          name: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          name?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_groups_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_individual_results: {
        Row: {
          id: string;
          event_id: string;
          athlete_id: string | null;
          discipline: string | null;
          finish_position: number | null;
          result_score: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          athlete_id?: string | null;
          discipline?: string | null;
          finish_position?: number | null;
          result_score?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          athlete_id?: string | null;
          discipline?: string | null;
          finish_position?: number | null;
          result_score?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_individual_results_athlete_id_fkey';
            columns: ['athlete_id'];
            isOneToOne: false;
            referencedRelation: 'sport_athletes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_individual_results_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_league_table: {
        Row: {
          id: string;
          event_id: string;
          team_id: string;
          group_id: string | null;
          team_name: string | null;
          position: number | null;
          p: number;
          gp: number;
          w: number;
          d: number;
          l: number;
          t: number;
          nr: number | null;
          gf: number;
          ga: number;
          gd: number;
          pf: number;
          pa: number;
          pd: number;
          bp: number | null;
          sw: number;
          sl: number;
          gw: number;
          gl: number;
          otl: number | null;
          pts: number;
          sr: number | null;
          nrr: number | null;
          gb: number | null;
          pct: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          team_id: string;
          group_id?: string | null;
          team_name?: string | null;
          position?: number | null;
          p?: number;
          gp?: number;
          w?: number;
          d?: number;
          l?: number;
          t?: number;
          nr?: number | null;
          gf?: number;
          ga?: number;
          gd?: number;
          pf?: number;
          pa?: number;
          pd?: number;
          bp?: number | null;
          sw?: number;
          sl?: number;
          gw?: number;
          gl?: number;
          otl?: number | null;
          pts?: number;
          sr?: number | null;
          nrr?: number | null;
          gb?: number | null;
          pct?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          team_id?: string;
          group_id?: string | null;
          team_name?: string | null;
          position?: number | null;
          p?: number;
          gp?: number;
          w?: number;
          d?: number;
          l?: number;
          t?: number;
          nr?: number | null;
          gf?: number;
          ga?: number;
          gd?: number;
          pf?: number;
          pa?: number;
          pd?: number;
          bp?: number | null;
          sw?: number;
          sl?: number;
          gw?: number;
          gl?: number;
          otl?: number | null;
          pts?: number;
          sr?: number | null;
          nrr?: number | null;
          gb?: number | null;
          pct?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_league_table_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_league_table_group_id_fkey';
            columns: ['group_id'];
            isOneToOne: false;
            referencedRelation: 'sport_groups';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_league_table_team_id_fkey';
            columns: ['team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_live_commentary: {
        Row: {
          id: string;
          event_id: string;
          match_id: string;
          author_id: string;
          text: string | null;
          body: string | null;
          minute: number | null;
          event_type: string;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          match_id: string;
          author_id?: string;
          text?: string | null;
          body?: string | null;
          minute?: number | null;
          event_type?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          match_id?: string;
          author_id?: string;
          text?: string | null;
          body?: string | null;
          minute?: number | null;
          event_type?: string;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_live_commentary_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_live_commentary_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_live_commentary_match_id_fkey';
            columns: ['match_id'];
            isOneToOne: false;
            referencedRelation: 'sport_matches';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_match_events: {
        Row: {
          id: string;
          event_id: string;
          match_id: string;
          event_type: string;
          team_id: string | null;
          athlete_id: string | null;
          player_name: string | null;
          minute: number | null;
          score_home: number | null;
          score_away: number | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          match_id: string;
          event_type: string;
          team_id?: string | null;
          athlete_id?: string | null;
          player_name?: string | null;
          minute?: number | null;
          score_home?: number | null;
          score_away?: number | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          match_id?: string;
          event_type?: string;
          team_id?: string | null;
          athlete_id?: string | null;
          player_name?: string | null;
          minute?: number | null;
          score_home?: number | null;
          score_away?: number | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_match_events_athlete_id_fkey';
            columns: ['athlete_id'];
            isOneToOne: false;
            referencedRelation: 'sport_athletes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_match_events_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_match_events_match_id_fkey';
            columns: ['match_id'];
            isOneToOne: false;
            referencedRelation: 'sport_matches';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_match_events_team_id_fkey';
            columns: ['team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_matches: {
        Row: {
          id: string;
          event_id: string;
          group_id: string | null;
          round: string | null;
          round_number: number | null;
          match_number: number | null;
          home_team_id: string | null;
          away_team_id: string | null;
          home_athlete_id: string | null;
          away_athlete_id: string | null;
          home_score: number | null;
          away_score: number | null;
          home_score_pens: number | null;
          away_score_pens: number | null;
          status: string;
          result: string | null;
          winner_team_id: string | null;
          winner_athlete_id: string | null;
          current_minute: number | null;
          current_period: number | null;
          match_data: Json | null;
          scheduled_at: string | null;
          started_at: string | null;
          ended_at: string | null;
          created_at: string;
          updated_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          group_id?: string | null;
          round?: string | null;
          round_number?: number | null;
          match_number?: number | null;
          home_team_id?: string | null;
          away_team_id?: string | null;
          home_athlete_id?: string | null;
          away_athlete_id?: string | null;
          home_score?: number | null;
          away_score?: number | null;
          home_score_pens?: number | null;
          away_score_pens?: number | null;
          status?: string;
          result?: string | null;
          winner_team_id?: string | null;
          winner_athlete_id?: string | null;
          current_minute?: number | null;
          current_period?: number | null;
          match_data?: Json | null;
          scheduled_at?: string | null;
          started_at?: string | null;
          ended_at?: string | null;
          created_at?: string;
          updated_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          group_id?: string | null;
          round?: string | null;
          round_number?: number | null;
          match_number?: number | null;
          home_team_id?: string | null;
          away_team_id?: string | null;
          home_athlete_id?: string | null;
          away_athlete_id?: string | null;
          home_score?: number | null;
          away_score?: number | null;
          home_score_pens?: number | null;
          away_score_pens?: number | null;
          status?: string;
          result?: string | null;
          winner_team_id?: string | null;
          winner_athlete_id?: string | null;
          current_minute?: number | null;
          current_period?: number | null;
          match_data?: Json | null;
          scheduled_at?: string | null;
          started_at?: string | null;
          ended_at?: string | null;
          created_at?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_matches_away_athlete_id_fkey';
            columns: ['away_athlete_id'];
            isOneToOne: false;
            referencedRelation: 'sport_athletes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_away_team_id_fkey';
            columns: ['away_team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_group_id_fkey';
            columns: ['group_id'];
            isOneToOne: false;
            referencedRelation: 'sport_groups';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_home_athlete_id_fkey';
            columns: ['home_athlete_id'];
            isOneToOne: false;
            referencedRelation: 'sport_athletes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_home_team_id_fkey';
            columns: ['home_team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_winner_athlete_id_fkey';
            columns: ['winner_athlete_id'];
            isOneToOne: false;
            referencedRelation: 'sport_athletes';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_matches_winner_team_id_fkey';
            columns: ['winner_team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_media: {
        Row: {
          id: string;
          event_id: string;
          match_id: string | null;
          uploader_id: string;
          media_url: string;
          media_type: string | null;
          caption: string | null;
          minute: number | null;
          likes_count: number;
          deleted_at: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          event_id: string;
          match_id?: string | null;
          uploader_id?: string;
          media_url: string;
          media_type?: string | null;
          caption?: string | null;
          minute?: number | null;
          likes_count?: number;
          deleted_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          event_id?: string;
          match_id?: string | null;
          uploader_id?: string;
          media_url?: string;
          media_type?: string | null;
          caption?: string | null;
          minute?: number | null;
          likes_count?: number;
          deleted_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_media_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_media_match_id_fkey';
            columns: ['match_id'];
            isOneToOne: false;
            referencedRelation: 'sport_matches';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_media_uploader_id_fkey';
            columns: ['uploader_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_media_likes: {
        Row: {
          id: string;
          media_id: string;
          user_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          media_id: string;
          user_id?: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          media_id?: string;
          user_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_media_likes_media_id_fkey';
            columns: ['media_id'];
            isOneToOne: false;
            referencedRelation: 'sport_media';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_media_likes_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_teams: {
        Row: {
          id: string;
          event_id: string;
          club_id: string | null;
          name: string;
          short_name: string | null;
          logo_url: string | null;
          color1: string | null;
          color2: string | null;
          players: Json;
          player_count: number;
          position: number | null;
          group_id: string | null;
          won: number;
          drawn: number;
          lost: number;
          points: number;
          created_at: string;
          updated_at: string;
        };
        Insert: {
          id?: string;
          event_id: string;
          club_id?: string | null;
          name: string;
          short_name?: string | null;
          logo_url?: string | null;
          color1?: string | null;
          color2?: string | null;
          players?: Json;
          player_count?: never;
          position?: number | null;
          group_id?: string | null;
          won?: number;
          drawn?: number;
          lost?: number;
          points?: number;
          created_at?: string;
          updated_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string;
          club_id?: string | null;
          name?: string;
          short_name?: string | null;
          logo_url?: string | null;
          color1?: string | null;
          color2?: string | null;
          players?: Json;
          player_count?: never;
          position?: number | null;
          group_id?: string | null;
          won?: number;
          drawn?: number;
          lost?: number;
          points?: number;
          created_at?: string;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_teams_club_id_fkey';
            columns: ['club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_teams_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_teams_group_id_fkey';
            columns: ['group_id'];
            isOneToOne: false;
            referencedRelation: 'sport_groups';
            referencedColumns: ['id'];
          },
        ];
      };
      sport_top_performers: {
        Row: {
          event_id: string;
          category: string;
          player_name: string;
          team_id: string | null;
          value: number;
          position: number | null;
          updated_at: string;
        };
        Insert: {
          event_id: string;
          category: string;
          player_name: string;
          team_id?: string | null;
          value?: number;
          position?: number | null;
          updated_at?: string;
        };
        Update: {
          event_id?: string;
          category?: string;
          player_name?: string;
          team_id?: string | null;
          value?: number;
          position?: number | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'sport_top_performers_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'sport_top_performers_team_id_fkey';
            columns: ['team_id'];
            isOneToOne: false;
            referencedRelation: 'sport_teams';
            referencedColumns: ['id'];
          },
        ];
      };
      stories: {
        Row: {
          id: string;
          user_id: string;
          media_url: string;
          media_type: string;
          caption: string;
          expires_at: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          user_id?: string;
          media_url: string;
          media_type?: string;
          caption?: string;
          expires_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          user_id?: string;
          media_url?: string;
          media_type?: string;
          caption?: string;
          expires_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'stories_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      story_views: {
        Row: {
          id: string;
          story_id: string;
          viewer_id: string;
          identity_mode: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          story_id: string;
          viewer_id?: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          story_id?: string;
          viewer_id?: string;
          identity_mode?: string | null;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'story_views_story_id_fkey';
            columns: ['story_id'];
            isOneToOne: false;
            referencedRelation: 'stories';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'story_views_viewer_id_fkey';
            columns: ['viewer_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      survey_responses: {
        Row: {
          id: string;
          survey_id: string;
          user_id: string;
          answer: string[];
          skipped: boolean;
          rewarded: boolean;
          answered_at: string;
        };
        Insert: {
          id?: string;
          survey_id: string;
          user_id?: string;
          answer?: string[];
          skipped?: boolean;
          rewarded?: boolean;
          answered_at?: string;
        };
        Update: {
          id?: string;
          survey_id?: string;
          user_id?: string;
          answer?: string[];
          skipped?: boolean;
          rewarded?: boolean;
          answered_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'survey_responses_survey_id_fkey';
            columns: ['survey_id'];
            isOneToOne: false;
            referencedRelation: 'surveys';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'survey_responses_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      surveys: {
        Row: {
          id: string;
          author_id: string;
          business_id: string | null;
          title: string;
          question: string;
          answer_type: string;
          options: string[];
          audience: Json;
          reward_xp: number;
          is_active: boolean;
          is_taken_down: boolean;
          expires_at: string | null;
          created_at: string;
          withheld: boolean;
        };
        Insert: {
          id?: string;
          author_id?: string;
          business_id?: string | null;
          title?: string;
          question: string;
          answer_type?: string;
          options?: string[];
          audience?: Json;
          reward_xp?: number;
          is_active?: boolean;
          is_taken_down?: boolean;
          expires_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Update: {
          id?: string;
          author_id?: string;
          business_id?: string | null;
          title?: string;
          question?: string;
          answer_type?: string;
          options?: string[];
          audience?: Json;
          reward_xp?: number;
          is_active?: boolean;
          is_taken_down?: boolean;
          expires_at?: string | null;
          created_at?: string;
          withheld?: boolean;
        };
        Relationships: [
          {
            foreignKeyName: 'surveys_author_id_fkey';
            columns: ['author_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'surveys_business_id_fkey';
            columns: ['business_id'];
            isOneToOne: false;
            referencedRelation: 'business_profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      tam_alerts: {
        Row: {
          id: string;
          title: string;
          description: string | null;
          severity: string | null;
          status: string;
          suburb: string | null;
          created_at: string;
        };
        Insert: {
          id?: string;
          title: string;
          description?: string | null;
          severity?: string | null;
          status?: string;
          suburb?: string | null;
          created_at?: string;
        };
        Update: {
          id?: string;
          title?: string;
          description?: string | null;
          severity?: string | null;
          status?: string;
          suburb?: string | null;
          created_at?: string;
        };
        Relationships: [];
      };
      tam_lift_clubs: {
        Row: {
          id: string;
          event_id: string | null;
          driver_id: string | null;
          driver_name: string | null;
          origin: string | null;
          destination: string | null;
          departure_time: string | null;
          price_per_seat: number | null;
          currency: string | null;
          available_seats: number;
          total_seats: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          event_id?: string | null;
          driver_id?: string | null;
          driver_name?: string | null;
          origin?: string | null;
          destination?: string | null;
          departure_time?: string | null;
          price_per_seat?: number | null;
          currency?: string | null;
          available_seats?: number;
          total_seats?: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          event_id?: string | null;
          driver_id?: string | null;
          driver_name?: string | null;
          origin?: string | null;
          destination?: string | null;
          departure_time?: string | null;
          price_per_seat?: number | null;
          currency?: string | null;
          available_seats?: number;
          total_seats?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'tam_lift_clubs_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
        ];
      };
      ticket_tokens: {
        Row: {
          id: string;
          rsvp_id: string;
          user_id: string;
          event_id: string;
          token_str: string;
          used: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          rsvp_id: string;
          user_id: string;
          event_id: string;
          token_str: string;
          used?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          rsvp_id?: string;
          user_id?: string;
          event_id?: string;
          token_str?: string;
          used?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'ticket_tokens_event_id_fkey';
            columns: ['event_id'];
            isOneToOne: false;
            referencedRelation: 'events';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'ticket_tokens_rsvp_id_fkey';
            columns: ['rsvp_id'];
            isOneToOne: true;
            referencedRelation: 'event_rsvps';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'ticket_tokens_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      tournament_officials: {
        Row: {
          id: string;
          competition_id: string;
          role: string;
          user_id: string;
          votes_at_election: number;
          elected_at: string;
        };
        Insert: {
          id?: string;
          competition_id: string;
          role: string;
          user_id: string;
          votes_at_election?: number;
          elected_at?: string;
        };
        Update: {
          id?: string;
          competition_id?: string;
          role?: string;
          user_id?: string;
          votes_at_election?: number;
          elected_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'tournament_officials_competition_id_fkey';
            columns: ['competition_id'];
            isOneToOne: false;
            referencedRelation: 'competitions';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'tournament_officials_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      tournament_role_votes: {
        Row: {
          id: string;
          competition_id: string;
          role: string;
          candidate_id: string;
          voter_club_id: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          competition_id: string;
          role: string;
          candidate_id: string;
          voter_club_id: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          competition_id?: string;
          role?: string;
          candidate_id?: string;
          voter_club_id?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'tournament_role_votes_candidate_id_fkey';
            columns: ['candidate_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'tournament_role_votes_competition_id_fkey';
            columns: ['competition_id'];
            isOneToOne: false;
            referencedRelation: 'competitions';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'tournament_role_votes_voter_club_id_fkey';
            columns: ['voter_club_id'];
            isOneToOne: false;
            referencedRelation: 'clubs';
            referencedColumns: ['id'];
          },
        ];
      };
      user_blocks: {
        Row: {
          id: string;
          blocker_id: string;
          blocked_id: string;
          known_as: string | null;
          known_face: string | null;
          knew_them: boolean;
          created_at: string;
        };
        Insert: {
          id?: string;
          blocker_id: string;
          blocked_id: string;
          known_as?: string | null;
          known_face?: string | null;
          knew_them?: boolean;
          created_at?: string;
        };
        Update: {
          id?: string;
          blocker_id?: string;
          blocked_id?: string;
          known_as?: string | null;
          known_face?: string | null;
          knew_them?: boolean;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'user_blocks_blocked_id_fkey';
            columns: ['blocked_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
          {
            foreignKeyName: 'user_blocks_blocker_id_fkey';
            columns: ['blocker_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      user_deep_profile: {
        Row: {
          user_id: string;
          hour_buckets: Json;
          day_buckets: Json;
          category_vector: Json;
          subcategory_vector: Json;
          price_ceiling: number | null;
          price_floor: number | null;
          avg_spend: number | null;
          avg_distance_km: number | null;
          home_lat: number | null;
          home_lon: number | null;
          preferred_cities: string[];
          social_mode: string | null;
          avg_group_size: number | null;
          discovery_lag_days: number | null;
          completion_rate: number | null;
          rsvp_cancel_rate: number | null;
          avg_echo_sentiment: number | null;
          trend_sensitivity: number | null;
          host_trust_threshold: number | null;
          days_since_last_visit: number | null;
          engagement_velocity: number | null;
          cohort_tags: string[];
          profile_confidence: number | null;
          last_computed: string | null;
          updated_at: string;
        };
        Insert: {
          user_id: string;
          hour_buckets?: Json;
          day_buckets?: Json;
          category_vector?: Json;
          subcategory_vector?: Json;
          price_ceiling?: number | null;
          price_floor?: number | null;
          avg_spend?: number | null;
          avg_distance_km?: number | null;
          home_lat?: number | null;
          home_lon?: number | null;
          preferred_cities?: string[];
          social_mode?: string | null;
          avg_group_size?: number | null;
          discovery_lag_days?: number | null;
          completion_rate?: number | null;
          rsvp_cancel_rate?: number | null;
          avg_echo_sentiment?: number | null;
          trend_sensitivity?: number | null;
          host_trust_threshold?: number | null;
          days_since_last_visit?: number | null;
          engagement_velocity?: number | null;
          cohort_tags?: string[];
          profile_confidence?: number | null;
          last_computed?: string | null;
          updated_at?: string;
        };
        Update: {
          user_id?: string;
          hour_buckets?: Json;
          day_buckets?: Json;
          category_vector?: Json;
          subcategory_vector?: Json;
          price_ceiling?: number | null;
          price_floor?: number | null;
          avg_spend?: number | null;
          avg_distance_km?: number | null;
          home_lat?: number | null;
          home_lon?: number | null;
          preferred_cities?: string[];
          social_mode?: string | null;
          avg_group_size?: number | null;
          discovery_lag_days?: number | null;
          completion_rate?: number | null;
          rsvp_cancel_rate?: number | null;
          avg_echo_sentiment?: number | null;
          trend_sensitivity?: number | null;
          host_trust_threshold?: number | null;
          days_since_last_visit?: number | null;
          engagement_velocity?: number | null;
          cohort_tags?: string[];
          profile_confidence?: number | null;
          last_computed?: string | null;
          updated_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'user_deep_profile_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: true;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      user_paths: {
        Row: {
          id: string;
          user_id: string;
          origin_lat: number;
          origin_lon: number;
          dest_lat: number;
          dest_lon: number;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          origin_lat: number;
          origin_lon: number;
          dest_lat: number;
          dest_lon: number;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          origin_lat?: number;
          origin_lon?: number;
          dest_lat?: number;
          dest_lon?: number;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'user_paths_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
      wallet_transactions: {
        Row: {
          id: string;
          user_id: string;
          amount: number;
          direction: string;
          reason: string;
          created_at: string;
        };
        Insert: {
          id?: string;
          user_id: string;
          amount: number;
          direction: string;
          reason: string;
          created_at?: string;
        };
        Update: {
          id?: string;
          user_id?: string;
          amount?: number;
          direction?: string;
          reason?: string;
          created_at?: string;
        };
        Relationships: [
          {
            foreignKeyName: 'wallet_transactions_user_id_fkey';
            columns: ['user_id'];
            isOneToOne: false;
            referencedRelation: 'profiles';
            referencedColumns: ['id'];
          },
        ];
      };
    };
    Views: { [none in never]: never };
    Functions: {
      accept_carpool_request: {
        Args: {
          p_request_id: string;
          p_driver_id: string;
        };
        Returns: boolean;
      };
      accept_crew_invite: {
        Args: {
          p_invite_id: string;
        };
        Returns: boolean;
      };
      accept_gig: {
        Args: {
          p_gig_id: string;
          p_worker_id: string;
        };
        Returns: Database['public']['Tables']['gig_acceptances']['Row'];
        SetofOptions: {
          from: '*';
          to: 'gig_acceptances';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      add_event_reaction: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_key: string;
        };
        Returns: number;
      };
      add_gallery_item: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_url: string;
          p_type?: string;
        };
        Returns: Database['public']['Tables']['event_gallery']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_gallery';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      add_pulse_request: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_content: string;
        };
        Returns: Database['public']['Tables']['pulse_requests']['Row'];
        SetofOptions: {
          from: '*';
          to: 'pulse_requests';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      add_reel_comment: {
        Args: {
          p_reel_id: string;
          p_user_id: string;
          p_body: string;
        };
        Returns: string;
      };
      add_xp: {
        Args: {
          p_user_id: string;
          p_action: string;
        };
        Returns: Json;
      };
      age_limited_soon: {
        Args: {
          p_lat?: number;
          p_lon?: number;
          p_categories?: string[];
        };
        Returns: {
          total: number;
          is_tonight: boolean;
          is_adult: boolean;
        }[];
      };
      apply_vibe_decay: {
        Args: never;
        Returns: undefined;
      };
      award_coins: {
        Args: {
          p_action: string;
        };
        Returns: number;
      };
      birthdays_on: {
        Args: {
          p_day?: string;
          p_user_ids?: string[];
          p_limit?: number;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          city: string;
          birth_date: string;
        }[];
      };
      blocked_people: {
        Args: never;
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
        }[];
      };
      burn_equity: {
        Args: {
          p_amount: number;
        };
        Returns: number;
      };
      cached_lookup: {
        Args: {
          p_service: string;
          p_query: string;
          p_max_age: string;
        };
        Returns: Json;
      };
      can_send_chat: {
        Args: {
          p_user_id: string;
          p_event_id: string;
        };
        Returns: boolean;
      };
      cancel_event: {
        Args: {
          p_event_id: string;
          p_caller_id: string;
          p_only_this_date?: boolean;
        };
        Returns: number;
      };
      cast_match_prediction: {
        Args: {
          p_event: string;
          p_side: string;
          p_team?: string;
          p_label?: string;
          p_match?: string;
        };
        Returns: Json;
      };
      cast_poll_vote: {
        Args: {
          p_poll_id: string;
          p_votes?: Json;
          p_user_id?: string;
          p_option_ids?: string;
        };
        Returns: Json;
      };
      cast_pulse_vote: {
        Args: {
          p_request_id: string;
          p_user_id: string;
        };
        Returns: number;
      };
      cast_role_vote: {
        Args: {
          p_competition: string;
          p_role: string;
          p_candidate: string;
          p_club: string;
        };
        Returns: Json;
      };
      catch_up: {
        Args: never;
        Returns: boolean;
      };
      change_roster: {
        Args: {
          p_team_id: string;
          p_player_id: string;
          p_player?: Json;
        };
        Returns: boolean;
      };
      check_in_attendee: {
        Args: {
          p_id: string;
          p_event_id: string;
          p_text: string;
        };
        Returns: Json;
      };
      check_in_live: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_lat: number;
          p_lon: number;
        };
        Returns: boolean;
      };
      check_milestones: {
        Args: {
          p_user_id: string;
        };
        Returns: string[];
      };
      check_sign_up: {
        Args: {
          p_data: Json;
        };
        Returns: undefined;
      };
      city_echoes: {
        Args: {
          p_id?: string;
          p_parent_id?: string;
          p_limit?: number;
          p_offset?: number;
        };
        Returns: {
          id: string;
          body: string;
          likes: number;
          parent_id: string;
          created_at: string;
          profiles: Json;
        }[];
      };
      claim_pushes: {
        Args: {
          p_limit?: number;
        };
        Returns: Json;
      };
      claim_referral: {
        Args: {
          p_code: string;
        };
        Returns: boolean;
      };
      club_names: {
        Args: {
          p_club_id: string;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          is_verified: boolean;
        }[];
      };
      collaborative_scores: {
        Args: {
          p_event_ids: string[];
        };
        Returns: {
          event_id: string;
          score: number;
        }[];
      };
      coming_events: {
        Args: {
          p_categories: string[];
          p_sports?: string[];
          p_limit?: number;
        };
        Returns: Json[];
      };
      confirm_email_change: {
        Args: {
          p_token_hash: string;
        };
        Returns: boolean;
      };
      confirm_pushes: {
        Args: {
          p_ids: string[];
        };
        Returns: undefined;
      };
      count_music_search: {
        Args: never;
        Returns: boolean;
      };
      count_own_echoes: {
        Args: {
          p_from: string;
          p_to: string;
        };
        Returns: number;
      };
      count_path_crossings: {
        Args: {
          p_user_a: string;
          p_user_b: string;
        };
        Returns: number;
      };
      create_business_profile: {
        Args: {
          p_user_id: string;
          p_name: string;
        };
        Returns: Database['public']['Tables']['business_profiles']['Row'];
        SetofOptions: {
          from: '*';
          to: 'business_profiles';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_campaign: {
        Args: {
          p_payload: Json;
        };
        Returns: Database['public']['Tables']['ad_campaigns']['Row'];
        SetofOptions: {
          from: '*';
          to: 'ad_campaigns';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_crew: {
        Args: {
          p_name: string;
          p_description?: string;
          p_icon?: string;
          p_color?: string;
          p_id?: string;
        };
        Returns: Database['public']['Tables']['crews']['Row'];
        SetofOptions: {
          from: '*';
          to: 'crews';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_dm_room: {
        Args: {
          p_user_a: string;
          p_user_b: string;
        };
        Returns: boolean;
      };
      create_event_poll: {
        Args: {
          p_event_id: string;
          p_author_id: string;
          p_question: string;
          p_options: Json;
        };
        Returns: Database['public']['Tables']['event_polls']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_polls';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_gig_post: {
        Args: {
          p_payload: Json;
        };
        Returns: Database['public']['Tables']['gig_posts']['Row'];
        SetofOptions: {
          from: '*';
          to: 'gig_posts';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_story: {
        Args: {
          p_user_id: string;
          p_url: string;
          p_type?: string;
          p_expires_at?: string;
        };
        Returns: Database['public']['Tables']['stories']['Row'];
        SetofOptions: {
          from: '*';
          to: 'stories';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      create_user_profile: {
        Args: {
          p_payload: Json;
        };
        Returns: Database['public']['Tables']['profiles']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'profiles';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      credit_payment: {
        Args: {
          p_reference: string;
          p_user_id: string;
          p_coins: number;
        };
        Returns: boolean;
      };
      crew_activity: {
        Args: {
          p_since?: string;
          p_kinds?: string[];
          p_limit?: number;
        };
        Returns: Json;
      };
      crew_candidates: {
        Args: {
          p_crew_id: string;
          p_name?: string;
        };
        Returns: {
          id: string;
          username: string;
          avatar_url: string;
        }[];
      };
      crew_going_counts: {
        Args: {
          p_event_ids: string[];
        };
        Returns: {
          event_id: string;
          going: number;
        }[];
      };
      crew_moves: {
        Args: {
          p_limit?: number;
        };
        Returns: Json;
      };
      decline_carpool_request: {
        Args: {
          p_request_id: string;
          p_driver_id: string;
        };
        Returns: boolean;
      };
      decrement_echo_like: {
        Args: {
          p_echo_id: string;
        };
        Returns: number;
      };
      decrement_reel_like: {
        Args: {
          p_reel_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      decrement_vibe_count: {
        Args: {
          p_event_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      delete_event: {
        Args: {
          p_event_id: string;
          p_only_this_date?: boolean;
        };
        Returns: boolean;
      };
      dispute_booking: {
        Args: {
          p_booking_id: string;
          p_reason: string;
        };
        Returns: string;
      };
      distribute_to_war_chest: {
        Args: {
          amount: number;
        };
        Returns: boolean;
      };
      drop_path_trace: {
        Args: {
          p_user_id: string;
          p_lat: number;
          p_lon: number;
          p_note?: string;
        };
        Returns: boolean;
      };
      drop_push_token: {
        Args: {
          p_token: string;
        };
        Returns: undefined;
      };
      dropped_files: {
        Args: {
          p_limit: number;
        };
        Returns: {
          bucket_id: string;
          name: string;
        }[];
      };
      erase_account: {
        Args: {
          p_user_id: string;
          p_if_due?: boolean;
        };
        Returns: boolean;
      };
      event_attendees: {
        Args: {
          p_event_id: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          user_id: string;
          created_at: string;
          profiles: Json;
        }[];
      };
      event_category_counts: {
        Args: {
          p_filters: Json;
        };
        Returns: {
          category: string;
          total: number;
        }[];
      };
      event_counts: {
        Args: {
          p_event_id: string;
        };
        Returns: Json;
      };
      event_crowd: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          level: number;
          total: number;
          mine: boolean;
        }[];
      };
      event_days: {
        Args: {
          p_month: string;
        };
        Returns: {
          day: string;
          total: number;
          begun: number;
          going: number;
          categories: string[];
          has_free: boolean;
        }[];
      };
      event_echoes: {
        Args: {
          p_event_id: string;
          p_newest?: boolean;
          p_limit?: number;
        };
        Returns: {
          id: string;
          body: string;
          likes: number;
          parent_id: string;
          created_at: string;
          is_liked: boolean;
          profiles: Json;
        }[];
      };
      event_lifts: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          event_id: string;
          driver_id: string;
          seats_available: number;
          seats_taken: number;
          departure_area: string;
          departure_time: string;
          return_trip: boolean;
          return_time: string;
          note: string;
          created_at: string;
          my_request_status: string;
          profiles: Json;
        }[];
      };
      event_lines: {
        Args: {
          p_event_id: string;
          p_limit?: number;
          p_before?: string;
          p_before_id?: string;
        };
        Returns: {
          id: string;
          message: string;
          created_at: string;
          reply_to: string;
          pinned: boolean;
          writer: string;
          profiles: Json;
        }[];
      };
      event_missions: {
        Args: {
          p_phase: string;
        };
        Returns: {
          id: string;
          business_name: string;
          headline: string;
          subline: string;
          cta_text: string;
          cta_url: string;
          interests: Json;
          event_categories: Json;
        }[];
      };
      event_photos: {
        Args: {
          p_event_id: string;
          p_limit?: number;
          p_offset?: number;
        };
        Returns: {
          id: string;
          url: string;
          media_type: string;
          like_count: number;
          is_liked: boolean;
          profiles: Json;
        }[];
      };
      event_places: {
        Args: {
          p_event_id: string;
        };
        Returns: Json;
      };
      event_poll_results: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          question: string;
          options: Json;
          on_programme: boolean;
          slot_title: string;
          totals: Json;
          choice: string;
          vote_counts: number[];
          picks: Json;
          allow_multi_choice: boolean;
          ends_at: string;
          is_mine: boolean;
        }[];
      };
      event_presence: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          user_id: string;
          event_id: string;
          checked_in_at: string;
          identity_mode: string;
          expires_at: string;
          lat: number;
          lon: number;
          profiles: Json;
          is_starred: boolean;
          is_match: boolean;
        }[];
      };
      event_reaction_counts: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          reaction_key: string;
          total: number;
          mine: boolean;
        }[];
      };
      event_reactors: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          reaction_key: string;
          user_id: string;
          username: string;
          avatar_url: string;
        }[];
      };
      event_requests: {
        Args: {
          p_event_id: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          content: string;
          vote_count: number;
          is_live: boolean;
          created_at: string;
          is_voted: boolean;
          is_mine: boolean;
        }[];
      };
      event_songs: {
        Args: {
          p_event_id: string;
          p_ids?: string[];
        };
        Returns: {
          id: string;
          track_id: string;
          platform: string;
          title: string;
          artist: string;
          thumbnail: string;
          duration_ms: number;
          votes: number;
          dedication: string;
          status: string;
          username: string;
          voted: boolean;
          is_mine: boolean;
        }[];
      };
      event_team: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          user_id: string;
          role: string;
          username: string;
          avatar_url: string;
        }[];
      };
      event_tonight: {
        Args: {
          p_event_id: string;
        };
        Returns: Json;
      };
      event_touchdowns: {
        Args: {
          p_event_ids?: string[];
        };
        Returns: Json;
      };
      events_by_time: {
        Args: {
          p_from: string;
          p_to: string;
          p_categories?: string[];
          p_free?: boolean;
          p_limit?: number;
          p_offset?: number;
          p_at?: string;
          p_lat?: number;
          p_lon?: number;
        };
        Returns: Json;
      };
      events_for_me: {
        Args: {
          p_tastes?: Json;
          p_lat?: number;
          p_lon?: number;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      events_to_plan: {
        Args: {
          p_from: string;
          p_to: string;
          p_lat?: number;
          p_lon?: number;
          p_near_km?: number;
        };
        Returns: Json[];
      };
      export_person: {
        Args: {
          p_id: string;
        };
        Returns: Json;
      };
      feed_people: {
        Args: never;
        Returns: Json;
      };
      files_to_move: {
        Args: {
          p_limit: number;
        };
        Returns: {
          bucket_id: string;
          name: string;
          to_bucket: string;
          to_name: string;
        }[];
      };
      find_events: {
        Args: {
          p_text: string;
          p_day?: Json;
          p_wanted?: Json;
          p_from?: string;
          p_to?: string;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      find_job_problem: {
        Args: never;
        Returns: string;
      };
      find_kin: {
        Args: never;
        Returns: Json;
      };
      find_nearby_events: {
        Args: {
          lat: number;
          lon: number;
          radius_km: number;
          limit_count?: number;
        };
        Returns: Json[];
      };
      find_players: {
        Args: {
          p_text: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          full_name: string;
          known_as: string;
          photo_url: string;
          primary_position: string;
          sport_type: string;
          claimer_id: string;
        }[];
      };
      find_popular_spots: {
        Args: {
          limit_count?: number;
        };
        Returns: {
          event_id: string;
          id: string;
          title: string;
          description: string;
          image: string;
          rsvp_count: number;
          vibe_count: number;
          going: number;
          heat: number;
          rank: number;
          category: string;
          categories: string[];
          category_color: string;
          event_date: string;
          event_time: string;
          end_date: string;
          end_time: string;
          venue_name: string;
          address: string;
          city: string;
          lat: number;
          lon: number;
          media: Json;
          poster_mode: boolean;
          author_id: string;
        }[];
      };
      find_yolv_hotspots: {
        Args: {
          user_lat: number;
          user_lon: number;
          radius_m: number;
        };
        Returns: {
          lat: number;
          lon: number;
          weight: number;
        }[];
      };
      follow_list: {
        Args: {
          p_user_id: string;
          p_mode: string;
          p_offset?: number;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          vibe_score: number;
          is_verified: boolean;
        }[];
      };
      follow_user: {
        Args: {
          p_follower_id: string;
          p_following_id: string;
        };
        Returns: boolean;
      };
      followed_events: {
        Args: never;
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      generate_ticket_token: {
        Args: {
          p_rsvp_id: string;
        };
        Returns: string;
      };
      get_conversations: {
        Args: {
          p_limit?: number;
          p_offset?: number;
          p_name?: string;
          p_unread?: boolean;
        };
        Returns: {
          id: string;
          sender_id: string;
          recipient_id: string;
          body: string;
          message_type: string;
          created_at: string;
          read_at: string;
          is_request: boolean;
          request_accepted: boolean;
          deleted_at: string;
          partner_id: string;
          partner: Json;
          has_unread: boolean;
        }[];
      };
      get_crossed_paths: {
        Args: {
          p_user_id: string;
          p_limit?: number;
        };
        Returns: {
          user_id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          vibe_score: number;
          is_online: boolean;
          last_seen: string;
          is_verified: boolean;
          identity_mode: string;
          crossings: number;
          venues: string[];
          last_crossed_at: string;
          spots: Json;
        }[];
      };
      get_economic_velocity: {
        Args: never;
        Returns: Json;
      };
      get_hot_event_ids: {
        Args: never;
        Returns: {
          event_id: string;
        }[];
      };
      get_moderation_queue: {
        Args: never;
        Returns: {
          content_type: string;
          content_id: string;
          label: string;
          reports: number;
          last_reported: string;
          reasons: string;
          details: string;
          is_hidden: boolean;
          starts_at: string;
        }[];
      };
      get_or_create_playlist: {
        Args: {
          p_event_id: string;
          p_user_id: string;
        };
        Returns: Database['public']['Tables']['event_playlists']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_playlists';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      get_precision_economic_metrics: {
        Args: never;
        Returns: Json;
      };
      get_rising_events: {
        Args: {
          p_limit?: number;
        };
        Returns: {
          event_id: string;
          momentum: number;
        }[];
      };
      get_safe_nearby_ravazu: {
        Args: {
          u_lat: number;
          u_lon: number;
          radius_km: number;
          p_looks?: Json;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          bio: string;
          vibe_score: number;
          interests: string[];
          career_title: string;
          gender: string;
          hair_style: string;
          body_type: string;
          skin_tone: string;
          birth_year: number;
          is_online: boolean;
          last_seen: string;
          is_verified: boolean;
          identity_mode: string;
          is_beacon_active: boolean;
          distance_km: number;
        }[];
      };
      global_stats: {
        Args: never;
        Returns: Json;
      };
      guest_list: {
        Args: {
          p_event_id: string;
          p_text?: string;
          p_status?: string;
          p_before?: string;
          p_after?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          user_id: string;
          username: string;
          avatar_url: string;
          status: string;
          created_at: string;
          checked_in_at: string;
          city: string;
          display_name: string;
        }[];
      };
      happening_now: {
        Args: {
          p_limit?: number;
          p_lat?: number;
          p_lon?: number;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      has_just_signed_in: {
        Args: never;
        Returns: boolean;
      };
      hidden_names_reason: {
        Args: {
          p_event_id?: string;
        };
        Returns: string;
      };
      host_activity: {
        Args: {
          p_event_id?: string;
          p_kind?: string;
          p_before?: string;
          p_after?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          kind: string;
          created_at: string;
          title: string;
          person: Json;
          words: string;
          rating: number;
        }[];
      };
      host_week: {
        Args: {
          p_timezone?: string;
        };
        Returns: {
          day: string;
          rsvps: number;
          vibes: number;
        }[];
      };
      increment_echo_like: {
        Args: {
          p_echo_id: string;
        };
        Returns: number;
      };
      increment_profile_score: {
        Args: {
          uid: string;
          amount: number;
        };
        Returns: boolean;
      };
      increment_pulse_votes: {
        Args: {
          p_request_id: string;
        };
        Returns: Database['public']['Tables']['pulse_requests']['Row'];
        SetofOptions: {
          from: '*';
          to: 'pulse_requests';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      increment_reel_like: {
        Args: {
          p_reel_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      increment_vibe_count: {
        Args: {
          p_event_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      increment_wallet_balance: {
        Args: {
          user_id: string;
          amount: number;
        };
        Returns: boolean;
      };
      invite_kin: {
        Args: {
          p_event_id: string;
          p_names: string[];
        };
        Returns: number;
      };
      invite_to_event: {
        Args: {
          p_event_id: string;
          p_user_ids: string[];
        };
        Returns: number;
      };
      is_over: {
        Args: {
          "": string;
        };
        Returns: boolean;
      };
      join_route: {
        Args: {
          p_route_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      keep_account: {
        Args: {
          p_user_id: string;
        };
        Returns: boolean;
      };
      leave_route: {
        Args: {
          p_route_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      lift_requests: {
        Args: {
          p_carpool_id: string;
        };
        Returns: {
          id: string;
          status: string;
          created_at: string;
          profiles: Json;
        }[];
      };
      like_match_photo: {
        Args: {
          p_photo_id: string;
          p_on: boolean;
        };
        Returns: number;
      };
      like_photo: {
        Args: {
          p_photo_id: string;
          p_on: boolean;
        };
        Returns: number;
      };
      lines_before_answer: {
        Args: {
          p_to: string;
        };
        Returns: number;
      };
      listed_events: {
        Args: never;
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      log_goal: {
        Args: {
          p_match_id: string;
          p_is_home: boolean;
          p_player_name?: string;
          p_minute?: number;
          p_id?: string;
        };
        Returns: Json;
      };
      log_visit: {
        Args: {
          p_is_online?: boolean;
        };
        Returns: Json;
      };
      map_events: {
        Args: {
          p_south: number;
          p_west: number;
          p_north: number;
          p_east: number;
          p_step?: number;
          p_lat?: number;
          p_lon?: number;
          p_radius_km?: number;
          p_categories?: string[];
          p_crew?: boolean;
        };
        Returns: {
          total: number;
          lat: number;
          lon: number;
          south: number;
          west: number;
          north: number;
          east: number;
          event: Json;
        }[];
      };
      mark_activity_read: {
        Args: {
          p_user_id: string;
        };
        Returns: number;
      };
      mark_stories_seen: {
        Args: {
          p_story_ids: string[];
          p_viewer_id: string;
        };
        Returns: number;
      };
      market_gigs: {
        Args: {
          p_tab?: string;
          p_radius_km?: number;
          p_lat?: number;
          p_lon?: number;
          p_before?: string;
          p_before_id?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          user_id: string;
          title: string;
          description: string;
          category: string;
          pay_rands: number;
          time_window: string;
          distance_km: number;
          created_at: string;
          username: string;
          avatar_url: string;
          social_integrity_score: number;
          is_accepted: boolean;
          takers: Json;
        }[];
      };
      market_offers: {
        Args: {
          p_tab?: string;
          p_radius_km?: number;
          p_lat?: number;
          p_lon?: number;
          p_before?: string;
          p_before_id?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          user_id: string;
          service_type: string;
          price_min: number;
          price_max: number;
          available: boolean;
          distance_km: number;
          created_at: string;
          username: string;
          display_name: string;
          avatar_url: string;
          social_integrity_score: number;
          clients: number;
        }[];
      };
      match_pictures: {
        Args: {
          p_event_id: string;
          p_match_id?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          media_url: string;
          media_type: string;
          caption: string;
          minute: number;
          likes_count: number;
          profiles: Json;
        }[];
      };
      media_like_counts: {
        Args: {
          p_urls: string[];
        };
        Returns: {
          media_url: string;
          total: number;
          mine: boolean;
        }[];
      };
      mint_equity: {
        Args: {
          p_action: string;
        };
        Returns: Json;
      };
      mission_week: {
        Args: never;
        Returns: {
          day: string;
          impressions: number;
          clicks: number;
        }[];
      };
      moderate_content: {
        Args: {
          p_type: string;
          p_id: string;
          p_action: string;
          p_seen?: string;
        };
        Returns: boolean;
      };
      moments_at: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          media_url: string;
          media_type: string;
          caption: string;
          expires_at: string;
          view_count: number;
          reactions: string;
          profiles: Json;
        }[];
      };
      mutual_ids: {
        Args: never;
        Returns: string[];
      };
      mutuals_online: {
        Args: never;
        Returns: {
          id: string;
          username: string;
          avatar_url: string;
          bio: string;
          vibe_score: number;
          last_seen: string;
        }[];
      };
      my_badge_counts: {
        Args: never;
        Returns: Json;
      };
      my_balances: {
        Args: never;
        Returns: Json;
      };
      my_bookings: {
        Args: never;
        Returns: {
          id: string;
          client_id: string;
          provider_id: string;
          service_node_id: string;
          service_type: string;
          cargo_type: string;
          pickup_address: string;
          dropoff_address: string;
          scheduled_at: string;
          amount_cents: number;
          estimated_price: number;
          status: string;
          created_at: string;
          completed_at: string;
          paid_at: string;
          is_reviewed: boolean;
          provider: Json;
          client: Json;
        }[];
      };
      my_poll_choices: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          poll_id: string;
          choice: string;
        }[];
      };
      my_profile: {
        Args: never;
        Returns: Database['public']['Tables']['profiles']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'profiles';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      my_surveys: {
        Args: never;
        Returns: {
          id: string;
          question: string;
          answer_type: string;
          options: string[];
          reward_xp: number;
          is_active: boolean;
          is_taken_down: boolean;
          expires_at: string;
          created_at: string;
          answers: number;
          results: Json;
        }[];
      };
      my_touchdowns: {
        Args: never;
        Returns: Json;
      };
      new_folder: {
        Args: never;
        Returns: string;
      };
      newest_captions: {
        Args: never;
        Returns: string[];
      };
      newest_echoes: {
        Args: {
          p_limit?: number;
        };
        Returns: string[];
      };
      newest_pictures: {
        Args: {
          p_limit?: number;
        };
        Returns: {
          id: string;
          kind: string;
          media_url: string;
          event_id: string;
          created_at: string;
          title: string;
          category: string;
        }[];
      };
      next_date: {
        Args: {
          p_event_id: string;
        };
        Returns: string;
      };
      next_survey: {
        Args: never;
        Returns: {
          id: string;
          question: string;
          answer_type: string;
          options: string[];
          reward_xp: number;
          audience: Json;
        }[];
      };
      note_missions: {
        Args: {
          p_event_type: string;
          p_campaign_ids: string[];
        };
        Returns: undefined;
      };
      notify_cohost_invite: {
        Args: {
          p_event_id: string;
          p_invitee_id: string;
          p_inviter_id: string;
          p_event_title?: string;
        };
        Returns: boolean;
      };
      own_marks: {
        Args: {
          p_event_ids: string[];
        };
        Returns: {
          event_id: string;
          host_id: string;
          follows_host: boolean;
          answer: string;
          tier_id: string;
          is_vibed: boolean;
          is_saved: boolean;
          is_here: boolean;
          has_reminder: boolean;
          reaction_key: string;
          crew_going: number;
          performs: boolean;
          in_team: boolean;
        }[];
      };
      own_player: {
        Args: {
          p_player_id: string;
        };
        Returns: {
          full_name: string;
          known_as: string;
          age: number;
          can_edit: boolean;
          date_of_birth: string;
          region: string;
          photo_url: string;
        }[];
      };
      own_reels: {
        Args: {
          p_limit?: number;
          p_offset?: number;
        };
        Returns: {
          id: string;
          media_url: string;
          media_type: string;
          thumbnail_url: string;
          like_count: number;
          is_liked: boolean;
        }[];
      };
      own_tickets: {
        Args: {
          p_event_id?: string;
        };
        Returns: {
          id: string;
          event_id: string;
          user_id: string;
          status: string;
          tier_id: string;
          created_at: string;
          performs: boolean;
          code: string;
          events: Json;
        }[];
      };
      owner_attendance: {
        Args: never;
        Returns: {
          checkins: number;
          attendees: number;
          going: number;
          regulars: number;
          busiest_day: number;
          events: Json;
        }[];
      };
      ownerless_files: {
        Args: {
          p_limit: number;
        };
        Returns: {
          bucket_id: string;
          name: string;
        }[];
      };
      panic_disappear: {
        Args: never;
        Returns: boolean;
      };
      passport: {
        Args: {
          p_user_id: string;
        };
        Returns: {
          id: string;
          title: string;
          venue_name: string;
          stamp_color: string;
          stamp_icon: string;
        }[];
      };
      player_of: {
        Args: {
          p_user_id: string;
        };
        Returns: string;
      };
      player_ratings: {
        Args: {
          p_player_id: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          rating: number;
          note: string;
          created_at: string;
          rater: Json;
        }[];
      };
      playlist_tracks: {
        Args: {
          p_playlist_id: string;
        };
        Returns: {
          id: string;
          playlist_id: string;
          track_id: string;
          platform: string;
          title: string;
          artist: string;
          thumbnail: string;
          duration_ms: number;
          votes: number;
          added_by: string;
          dedication: string;
          status: string;
          created_at: string;
          profiles: Json;
        }[];
      };
      popular_around: {
        Args: {
          p_lat: number;
          p_lon: number;
          p_limit?: number;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      post_event_update: {
        Args: {
          p_event_id: string;
          p_author: string;
          p_message: string;
          p_type?: string;
        };
        Returns: Database['public']['Tables']['event_updates']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_updates';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      poster_insights: {
        Args: {
          p_event_id: string;
          p_with_people?: boolean;
        };
        Returns: Json;
      };
      prediction_tally: {
        Args: {
          p_event: string;
        };
        Returns: Json;
      };
      present_title: {
        Args: {
          "": string;
        };
        Returns: string;
      };
      process_gift: {
        Args: {
          p_id: string;
          p_sender_id: string;
          p_host_id: string;
          p_event_id: string;
          p_gift_id: string;
          p_price: number;
        };
        Returns: Json;
      };
      profile_counts: {
        Args: {
          p_user_id: string;
        };
        Returns: Json;
      };
      publish_store: {
        Args: {
          p_biz_id: string;
          p_slug: string;
        };
        Returns: Database['public']['Tables']['business_profiles']['Row'];
        SetofOptions: {
          from: '*';
          to: 'business_profiles';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      read_reel_comments: {
        Args: {
          p_reel_id: string;
          p_limit?: number;
          p_after_at?: string;
          p_after_id?: string;
        };
        Returns: {
          id: string;
          body: string;
          like_count: number;
          created_at: string;
          profiles: Json;
          is_liked: boolean;
        }[];
      };
      recent_arrivals: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          username: string;
          avatar_url: string;
        }[];
      };
      recent_broadcasts: {
        Args: {
          p_topic: string;
          p_milliseconds: number;
        };
        Returns: string[];
      };
      recompute_career_stats: {
        Args: {
          p_user_id: string;
          p_sport_type: string;
        };
        Returns: Database['public']['Tables']['player_career_stats']['Row'];
        SetofOptions: {
          from: '*';
          to: 'player_career_stats';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      recompute_league_table: {
        Args: {
          p_event_id: string;
        };
        Returns: number;
      };
      recompute_top_scorers: {
        Args: {
          p_event_id: string;
        };
        Returns: Database['public']['Tables']['sport_top_performers']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'sport_top_performers';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      recompute_vibe_score: {
        Args: {
          p_user_id: string;
        };
        Returns: number;
      };
      record_event_view: {
        Args: {
          p_event_id: string;
          p_dwell_ms: number;
          p_opened: boolean;
        };
        Returns: undefined;
      };
      redeem_ad_gift: {
        Args: {
          p_gift_id: string;
          p_id?: string;
        };
        Returns: Database['public']['Tables']['ad_tokens']['Row'];
        SetofOptions: {
          from: '*';
          to: 'ad_tokens';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      remove_event_reaction: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_reaction_key?: string;
        };
        Returns: number;
      };
      remove_rating_note: {
        Args: {
          p_rating_id: string;
        };
        Returns: undefined;
      };
      remove_rsvp: {
        Args: {
          p_event_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      removed_content: {
        Args: {
          p_limit?: number;
        };
        Returns: {
          kind: string;
          id: string;
          author_id: string;
          author_name: string;
          author_email: string;
          words: string;
          files: string[];
          removed_at: string;
        }[];
      };
      reorder_page_blocks: {
        Args: {
          p_ids: string[];
        };
        Returns: boolean;
      };
      reported_content: {
        Args: {
          p_type: string;
          p_id: string;
        };
        Returns: {
          words: string;
          pictures: string[];
          author_id: string;
          author_name: string;
        }[];
      };
      request_cashout: {
        Args: {
          p_id: string;
          p_diamond_amount: number;
        };
        Returns: Json;
      };
      request_deletion: {
        Args: {
          p_user_id: string;
        };
        Returns: boolean;
      };
      required_update: {
        Args: {
          p_platform: string;
          p_version: string;
        };
        Returns: string;
      };
      room_writers: {
        Args: {
          p_event_id: string;
          p_writers: string[];
        };
        Returns: {
          writer: string;
          profiles: Json;
        }[];
      };
      route_event: {
        Args: {
          p_event_id: string;
          p_kind?: string;
          p_limit?: number;
        };
        Returns: number;
      };
      run_jobs: {
        Args: never;
        Returns: undefined;
      };
      save_badges: {
        Args: {
          p_badges: string[];
        };
        Returns: string[];
      };
      save_reel: {
        Args: {
          p_reel_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      score_board: {
        Args: {
          p_period?: string;
        };
        Returns: {
          id: string;
          username: string;
          avatar_url: string;
          city: string;
          vibe_score: number;
        }[];
      };
      score_sample: {
        Args: never;
        Returns: number[];
      };
      scout_events: {
        Args: {
          p_lat?: number;
          p_lon?: number;
          p_radius_km?: number;
          p_categories?: string[];
          p_crew?: boolean;
          p_limit?: number;
          p_offset?: number;
        };
        Returns: Json;
      };
      search_events_fts: {
        Args: {
          search_query: string;
          limit_count?: number;
          p_day?: Json;
          p_wanted?: Json;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      search_people: {
        Args: {
          p_mode?: string;
          p_query?: string;
          p_limit?: number;
          p_city?: string;
          p_only_names?: boolean;
          p_offset?: number;
          p_looks?: Json;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          bio: string;
          location: string;
          city: string;
          is_online: boolean;
          last_seen: string;
          is_verified: boolean;
          vibe_score: number;
          interests: string[];
          gender: string;
          hair_style: string;
          body_type: string;
          skin_tone: string;
          birth_year: number;
          identity_mode: string;
          is_beacon_active: boolean;
        }[];
      };
      search_top_players: {
        Args: {
          p_category?: string;
          p_metric?: string;
          p_region?: string;
          p_position?: string;
          p_min_age?: number;
          p_max_age?: number;
          p_sport?: string;
          p_limit?: number;
        };
        Returns: {
          id: string;
          full_name: string;
          known_as: string;
          photo_url: string;
          is_verified: boolean;
          headline: string;
          primary_position: string;
          region: string;
          age: number;
          current_club_name: string;
          career_goals: number;
          career_assists: number;
          career_apps: number;
          career_rating: number;
          career_events: number;
          career_awards: number;
          follower_count: number;
        }[];
      };
      secure_check_in: {
        Args: {
          p_id: string;
          p_event_id: string;
          p_user_id: string;
          p_ticket: string;
        };
        Returns: Json;
      };
      see_moments: {
        Args: {
          p_moment_ids: string[];
        };
        Returns: undefined;
      };
      send_message: {
        Args: {
          p_sender: string;
          p_recipient: string;
          p_body: string;
          p_type?: string;
          p_id?: string;
        };
        Returns: Database['public']['Tables']['messages']['Row'];
        SetofOptions: {
          from: '*';
          to: 'messages';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      send_notification: {
        Args: {
          p_type: string;
          p_subject_id: string;
          p_chosen?: string[];
        };
        Returns: number;
      };
      send_path_star: {
        Args: {
          p_from: string;
          p_to: string;
          p_event_id?: string;
        };
        Returns: boolean;
      };
      send_spark_notifications: {
        Args: {
          p_sender_id: string;
          p_recipient_ids: string[];
        };
        Returns: number;
      };
      settle_dispute: {
        Args: {
          p_booking_id: string;
          p_outcome: string;
        };
        Returns: undefined;
      };
      shown_profile: {
        Args: {
          p_user_id?: string;
          p_username?: string;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          bio: string;
          vibe_score: number;
          is_verified: boolean;
          is_online: boolean;
          last_seen: string;
          identity_mode: string;
          is_beacon_active: boolean;
          interests: string[];
          location: string;
          career_title: string;
          is_discoverable: boolean;
          share_events: boolean;
          gender: string;
          cover_url: string;
          career_description: string;
          looks_description: string;
          profile_gallery: string[];
          show_online: boolean;
        }[];
      };
      start_lookup: {
        Args: {
          p_service: string;
          p_pause: string;
          p_user_id: string;
          p_ip: string;
        };
        Returns: number;
      };
      stay_online: {
        Args: never;
        Returns: undefined;
      };
      store_lookup: {
        Args: {
          p_service: string;
          p_query: string;
          p_response: Json;
        };
        Returns: undefined;
      };
      story_rings: {
        Args: never;
        Returns: Json;
      };
      submit_event_rating: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_rating: number;
          p_review?: string;
        };
        Returns: boolean;
      };
      submit_report: {
        Args: {
          p_reporter_id: string;
          p_target_id: string;
          p_target_type: string;
          p_reason: string;
        };
        Returns: boolean;
      };
      submit_service_review: {
        Args: {
          p_booking_id: string;
          p_rating: number;
          p_comment: string;
        };
        Returns: Database['public']['Tables']['service_reviews']['Row'];
        SetofOptions: {
          from: '*';
          to: 'service_reviews';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      suggested_follows: {
        Args: {
          p_user: string;
          p_limit?: number;
        };
        Returns: {
          suggested_id: string;
          mutual_count: number;
          username: string;
          avatar_url: string;
          is_verified: boolean;
        }[];
      };
      tag_guest: {
        Args: {
          p_id: string;
          p_event_id: string;
          p_player_id: string;
          p_role: string;
          p_team_side?: string;
          p_new_name?: string;
          p_category?: string;
          p_sport_type?: string;
          p_account_id?: string;
        };
        Returns: undefined;
      };
      take_down_all: {
        Args: {
          p_kind: string;
          p_id: string;
        };
        Returns: number;
      };
      team_roster: {
        Args: {
          p_team_id: string;
        };
        Returns: Json;
      };
      team_scores: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          team_id: string;
          category: string;
          judged: number;
          percent: number;
        }[];
      };
      tell_news: {
        Args: never;
        Returns: number;
      };
      ties_with: {
        Args: {
          p_user_id: string;
        };
        Returns: {
          follows: boolean;
          follows_back: boolean;
          is_blocked: boolean;
          followers: number;
          following: number;
        }[];
      };
      undo_check_in: {
        Args: {
          p_event_id: string;
          p_rsvp_id: string;
          p_checked_in_at: string;
        };
        Returns: number;
      };
      undo_panic: {
        Args: never;
        Returns: boolean;
      };
      unfollow_user: {
        Args: {
          p_follower_id: string;
          p_following_id: string;
        };
        Returns: boolean;
      };
      unread_counts: {
        Args: never;
        Returns: {
          notices: number;
          messages: number;
        }[];
      };
      unsave_reel: {
        Args: {
          p_reel_id: string;
          p_user_id: string;
        };
        Returns: boolean;
      };
      unshown_files: {
        Args: {
          p_limit: number;
        };
        Returns: {
          bucket_id: string;
          name: string;
        }[];
      };
      unvote_track: {
        Args: {
          p_track_id: string;
          p_user_id: string;
        };
        Returns: number;
      };
      upcoming_by_day: {
        Args: {
          p_lat?: number;
          p_lon?: number;
          p_from?: string;
        };
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      upcoming_events: {
        Args: never;
        Returns: Database['public']['Tables']['events']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'events';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      update_event: {
        Args: {
          p_event_id: string;
          p_payload: Json;
          p_only_this_date?: boolean;
          p_move_set_times?: boolean;
        };
        Returns: boolean;
      };
      update_profile: {
        Args: {
          p_user_id: string;
          p_updates: Json;
        };
        Returns: Database['public']['Tables']['profiles']['Row'][];
        SetofOptions: {
          from: '*';
          to: 'profiles';
          isOneToOne: false;
          isSetofReturn: true;
        };
      };
      update_reel_caption: {
        Args: {
          p_reel_id: string;
          p_caption: string;
        };
        Returns: boolean;
      };
      update_sis_score: {
        Args: {
          user_id: string;
          check_in_reliable: boolean;
          cargo_intact: boolean;
          social_positive: boolean;
        };
        Returns: boolean;
      };
      update_username: {
        Args: {
          p_user_id: string;
          p_username: string;
        };
        Returns: string;
      };
      updates_at: {
        Args: {
          p_event_id: string;
        };
        Returns: {
          id: string;
          message: string;
          update_type: string;
          created_at: string;
          is_mine: boolean;
          profiles: Json;
        }[];
      };
      upsert_event_reaction: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_key: string;
        };
        Returns: boolean;
      };
      upsert_rsvp: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_status: string;
        };
        Returns: Database['public']['Tables']['event_rsvps']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_rsvps';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      upsert_rsvp_tier: {
        Args: {
          p_event_id: string;
          p_user_id: string;
          p_tier_id: string;
        };
        Returns: Database['public']['Tables']['event_rsvps']['Row'];
        SetofOptions: {
          from: '*';
          to: 'event_rsvps';
          isOneToOne: true;
          isSetofReturn: false;
        };
      };
      username_taken: {
        Args: {
          p_username: string;
        };
        Returns: boolean;
      };
      vote_track: {
        Args: {
          p_track_id: string;
          p_user_id: string;
        };
        Returns: number;
      };
      watch_reels: {
        Args: {
          p_tab?: string;
          p_hashtag?: string;
          p_limit?: number;
          p_after_at?: string;
          p_after_id?: string;
          p_after_likes?: number;
          p_ids?: string[];
        };
        Returns: {
          id: string;
          user_id: string;
          caption: string;
          media_url: string;
          media_type: string;
          thumbnail_url: string;
          sound_name: string;
          event_id: string;
          event_title: string;
          metadata: Json;
          min_age: number;
          like_count: number;
          comment_count: number;
          view_count: number;
          created_at: string;
          profiles: Json;
          _liked: boolean;
          _saved: boolean;
          _following: boolean;
        }[];
      };
      who_was_there: {
        Args: {
          p_from: string;
          p_to: string;
          p_venue?: string;
        };
        Returns: {
          id: string;
          username: string;
          display_name: string;
          avatar_url: string;
          bio: string;
          vibe_score: number;
          is_verified: boolean;
          is_online: boolean;
          last_seen: string;
          gender: string;
          hair_style: string;
          body_type: string;
          skin_tone: string;
          outfit_vibe: string;
          age_range: string;
          venue_name: string;
          checked_in_at: string;
        }[];
      };
      young_guests: {
        Args: {
          p_event_id: string;
        };
        Returns: string[];
      };
    };
    Enums: { [none in never]: never };
    CompositeTypes: { [none in never]: never };
  };
};
