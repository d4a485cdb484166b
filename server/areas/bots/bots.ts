/*
 * Joins the bot routes to the API and clears up after deleted accounts. A step in front of
 * everything under /api/bots fills a world without bots, and it is registered before the routes
 * because handlers run in that order. Importing the module is enough to register the clean-up.
 */
import type { Api } from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { addBotRoutes, deleteBot } from './botRoutes.ts';
import { botsTable, deleteTalk, forgetTalk, roleOnBot, saveBot, talksOfUser } from './botRows.ts';
import { addBuildRoutes } from './builds.ts';
import { addRunRoutes, addWebhookRoute } from './runRoutes.ts';
import { addServerBots } from './serverBots.ts';
import { addTalkRoutes } from './talking.ts';

export function addBotsArea(api: Api): void {
  api.use('/api/bots/*', async (call, next) => {
    addServerBots(call.get('world'));
    await next();
  });
  addTalkRoutes(api);
  addBotRoutes(api);
  addRunRoutes(api);
  addBuildRoutes(api);
  addWebhookRoute(api);
}

whenAccountDeleted((world, userId) => {
  for (const talk of talksOfUser(world, userId)) {
    forgetTalk(world, talk);
    deleteTalk(world, talk);
  }
  // The list is complete before the loop changes the table. An owner's bots go with the account;
  // other bots just lose the member.
  for (const bot of world.table(botsTable).filter((one) => roleOnBot(one, userId) !== undefined)) {
    if (roleOnBot(bot, userId) === 'owner') deleteBot(world, bot);
    else saveBot(world, { ...bot, members: bot.members.filter((one) => one.userId !== userId) });
  }
});
