import type { Page } from 'playwright-core';
import { createTable } from './createTable';
import { type Shop, startShop } from './shop';

const TableName = 'people';

/** A shop with one table, "people", of thirty items: few enough to see them all, and enough for work that takes a while. */
export function startPeopleShop(): Promise<Shop> {
  return startShop({
    fill: async dynamo => {
      await createTable(dynamo, TableName);
      for (let id = 0; id < 30; id++) await dynamo.putItem({ TableName, Item: { id: { S: `${id}` } } });
    },
  });
}

export async function openPeople(page: Page): Promise<void> {
  page.setDefaultTimeout(15_000);
  await page.getByRole('treeitem', { name: TableName }).click();
  await page.getByRole('gridcell').first().waitFor();
}

/** How many the table holds, all of them or those that the expression finds. */
export async function countPeople({ colleague }: Shop, FilterExpression?: string): Promise<number> {
  const { Count = 0 } = await colleague.scan({ TableName, FilterExpression });
  return Count;
}
