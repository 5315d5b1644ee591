/**
 * Keeps the sign-in routes together, so that links and redirects use the same addresses.
 */
export const paths = {
  signIn: "/auth/register",
  createBusiness: "/auth/create-business",
  install: "/auth/install",
  picker: "/auth/multiple-tenant",
  sampleDataPrompt: "/auth/sample-data-prompt",
  sampleDataInstall: "/auth/sample-data-dump",
  manageAccount: "/ManageAccounts/",
};
