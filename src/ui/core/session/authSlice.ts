import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Flavor } from "#shared/editions.ts";

/** One business of the user, as the server lists it. */
export interface TenantEntry {
  id: number;
  business_id: string;
  business_name: string;
  business_address: string | null;
  flavor: Flavor;
  currency?: string | null;
  /** Tells the business from one of another server that has the same id. */
  founded_at?: string;
  pivot: { tenant_id: number; user_id: number; is_owner: number; is_invited: number };
}

export interface User {
  id: number;
  name?: string | null;
  email?: string | null;
  phone?: string | null;
}

export interface TokenRecord {
  access_token: string;
  user: User;
  tenants: TenantEntry[];
}

export interface AuthState {
  /** Sealed in the page's storage. */
  accessToken: TokenRecord | null;
  isLoggedIn: boolean;
  user: User | null;
  tenants: TenantEntry[];
  selectedBusiness: TenantEntry | null;
  deviceId: string | null;
  deviceName: string;
  /** Sealed in the page's storage too: four digits are quickly guessed from their hash. */
  pin: { salt: string; hash: string } | null;
}

const initialState: AuthState = {
  accessToken: null,
  isLoggedIn: false,
  user: null,
  tenants: [],
  selectedBusiness: null,
  deviceId: null,
  deviceName: "",
  pin: null,
};

/** Who is signed in. It survives a restart, so it holds no progress flags: those belong to the screens. */
export const authSlice = createSlice({
  name: "auth",
  initialState,
  reducers: {
    signedIn(state, { payload }: PayloadAction<TokenRecord>) {
      Object.assign(state, { accessToken: payload, isLoggedIn: true, user: payload.user, tenants: payload.tenants });
    },
    setSelectedBusiness(state, { payload }: PayloadAction<TenantEntry | null>) {
      state.selectedBusiness = payload;
    },
    updateUser(state, { payload }: PayloadAction<User>) {
      state.user = payload;
    },
    updateTenants(state, { payload }: PayloadAction<TenantEntry[]>) {
      state.tenants = payload;
    },
    deviceRead(state, { payload }: PayloadAction<{ deviceId: string; deviceName: string }>) {
      Object.assign(state, payload);
    },
    setPin(state, { payload }: PayloadAction<AuthState["pin"]>) {
      state.pin = payload;
    },
    logout: () => initialState,
  },
});

export const { signedIn, setSelectedBusiness, updateUser, updateTenants, deviceRead, setPin, logout } =
  authSlice.actions;
