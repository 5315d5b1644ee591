import type { Locator, Page } from "@playwright/test";

export const button = (scope: Page | Locator, name: string) => scope.getByRole("button", { name, exact: true });

export const press = (scope: Page | Locator, name: string) => button(scope, name).click();
