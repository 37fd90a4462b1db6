#pragma once
// What all requests use: the player's record, as the client downloads it; tables and texts; and common rules. A
// purchase is refused if it names a wrong price, or if the player can't pay. Nothing is granted twice.
//
// The record has short keys. The client's code tells what each one means, such as `each("uo", r.openedUnlockable)` in
// game/crates/CrateRecords.cpp. These are the keys that the server reads and writes:
//
//   heroes       each: `l` level (0: found, not activated), `c` cards, `selected` skin, `skns` skins (`unlck`: he has
//                it), `weapons` (`slct` the chosen one, `own` all that he has), `path`: by level and row, which of its
//                main, left and right node is unlocked (`m`, `l`, `r`)
//   heroBoosters `own` the tier of each, by hero, `equip` by slot, `unl` whether he has boosters at all
//   crates       `slots`: `t` tokens, `c` crate (none: empty), `o` when it is ready (-1: unlocking hasn't begun), `a`
//                ads that sped it up; `uo` crates opened so far, `ads` watched today
//   freeRewards  `ads` watched, `claimed` crates today, `tr` the day's ladder (`t` tiers with `c` cost and `r` reward,
//                `cl` claimed)
//   modeSlots    `own` the groups of modes that he has, `slct` the chosen slot, `rvl` by slot: end time of the
//                last mode that he has looked at, `sm` his startMode ("pve"), `es` the event's rewards (`s` slots: `fs`
//                whether it is filled, `r` reward; `ct` when the next one can be filled)
//   titles,      `s` the chosen one, `o` those that he owns
//   icons
//   battle-      `gt` seconds in battles and menus (`ba`, `ma`: ever, `bs`, `ms`: this season), `ws` battles won in a
//   Analytics    row (`c` now, `b` at best)
//   seasonPass   `tier`, `xp`, `lp` which pass he bought (0: none), `lps` whether he saw it, `cr`, `cl`, `cp` tiers
//                claimed for free, with the pass, with the bundle
//   trophyRoad   `cl` the TrophyRoadRow::Number of each claimed step; clients get indexes of rows instead
//   shop         `cr` crates, `cd` currencies, each by slot: `use` how many were bought today, `times` when the next
//                can be bought, `shown` when he last saw it; `daily`: `dd` deals (`c` cost, `r` reward, `p` left); `pb`
//                piggy bank: `pp` points; `op` offers: `o` open ones (`pId` and `eId` name them, `e` end, `o` contents:
//                `r` reward, `p` bought), `h` history (`o` offered, `p` purchases, `pa` whole packs, `t` the last one)
//   xpPool       `xp` left, `ad` refills today, `dbl` battles that count twice, `ust` whether it was used up
//   assignments  by group: `a` its assignments (`p` progress, `b` battles played); `goal` rewards for claiming several:
//                `m` these rewards, `p` how many assignments he has claimed
//   eventsData   `tow` tug of war, `sch` scavenger hunt, `hotw` hero of the week: `id`, `s` seen, `p` points or
//                purchases, `cl` and `pcl` claimed without and with the pass
//
// Clients never see what lies under `server`. Most of it is there for one rule: **what a player does counts for the
// day, season or event in which he began it**, however late his client reports it.
//
//   heard, seen  seen: when his latest request came; heard: when the one before it came
//   turns        the numbers of the season, day, week, event and so on to which his present progress belongs: with a
//                new number, progress begins anew. While an event pauses, the number is that of its next time. One
//                entry is a time: `champions`, the midnight at which the server last checked whether he is a champion
//   kept         for seasons and each event: his state in the last three before the present one, with their numbers. It
//                is needed when the server's clock is set back, and when a payment for an old pass comes late
//   owed         rewards that he had earned, but didn't claim in time: a letter brings them with the next reply
//   battle       when he pressed Play; null: he is in no battle; 0: he left his battle and hasn't reported a result
//   fight        what his client reported of that battle when it began
//   interrupted  his last battles during which another one began, and after how many seconds
//   untold       how many of today's battles ended without a report from his client
//   spared       by mode: how much weaker his rivals are after defeats that cost no trophies. His next victory in that
//                mode undoes this
//   lost         hero and trophies of his last defeat, which can be won back in that season
//   rewardOf     the season whose rank brought the reward in trophies/rankReward; rewarded: the seasons whose reward he
//                has had
//   formerBank   the piggy bank before the present one: he may have begun to pay for it
//   sheets       by product: when the store's sheet was last opened for it, on whichever of his phones
//   refreshed    when his client last asked for the present hero of the week
//   battleCrateOffered  he may still open the crate of the last battle that brought one
//   granted      gifts that come only once, and when they came
//   offerStarts  by pack and offer: how often the offer was made to him since he last bought it
//   vipReceipt   the store's receipts for VIP
//   welcomed     he has got the first letter

#include "framework/content/tables/HeroTables.h"
#include "game/requests/NameRules.h"
#include "servers/gameserver/Requests.h"
#include "servers/gameserver/TableVariants.h"

constexpr int64_t DAY = 86400;

const Heroes& heroTable();
const json& liveContent(const char* name);  // content/live/NAME.json: what the server alone decides
json textsIn(const std::string& language);  // texts that clients lack; in English where a translation is missing
int64_t generalNumber(const std::string& name);
std::string textConstant(const std::string& name);

template <class Table> const auto& rowOf(const char* sheet, const std::string& key) {
  const auto* row = designTables().need<Table>(sheet).GetRow(key);
  if (!row) throw Refusal{NOT_VALID, std::string(sheet) + " has no " + key};
  return *row;
}

inline size_t rarityOf(const HeroesRow& hero) { return size_t(std::clamp(hero.Rarity, 0, 3)); }  // as clients read it
json newPlayer(const std::string& id, int64_t now);
json newHero(const HeroesRow& row, int level);
bool hasHero(const json& player, const std::string& id);                  // true even before the hero is activated
void requireHero(const Call& call, const std::string& field = "heroId");  // refuses one that he doesn't have
json& heroOf(Call& call, const std::string& field = "heroId");  // the hero's state; refuses one that he doesn't have
void add(json& place, int64_t amount);
void addOnce(json& list, const json& value);
bool has(const json& list, const json& value);
bool hasVip(const json& player, int64_t now);
inline bool hasVip(const Call& call) { return hasVip(call.player, call.now); }
bool isName(const std::string& text, QV::Server::NameLength length);  // whether clients allow it for a player or a clan
int64_t playedBattles(const json& player);                            // without tutorials
void countMenuTime(Call& call);                                       // adds the time in menus that the request reports
void fillXpPool(Call& call);  // adds the experience that has flowed in since the last call
void levelClan(json& clan);   // sets the clan's level by its experience

void pay(Call& call, const std::string& currency, int64_t amount);
int64_t commandedAt(const Call& call);  // the earliest time at which the player can have given this command
int64_t paidAt(const Call& call);       // when this was paid in the store; 0: it wasn't
int64_t begunAt(const Call& call);      // when he opened the store's sheet for it; if it costs no real money: now
// Tells which season or event a payment is for: the one that the player's window showed when he opened the store's
// sheet. Returns a time within it. `told`: when his client last loaded the season or event.
int64_t shownAt(const Call& call, int64_t told);
void payCost(Call& call);                      // takes the form's "cost": so much gold, or {"c": currency, "a": amount}
void payPrice(Call& call, const json& price);  // like payCost, but refuses any cost except `price`
void countAd(Call& call);                      // counts an ad that he watched for something
void once(Call& call, const std::vector<const char*>& fields);  // refuses a second request with the same fields

// ---- Any player, also a neighbour (Neighbours.h): only these functions read and write records.
json recordOf(Database& database, const std::string& playerId, int64_t now);  // refuses unknown players
void keepRecord(Database& database, const std::string& playerId, const json& record);
std::vector<std::string> membersOf(Database& database, const std::string& clan);
// For the caller's own id: his record with the changes of this request, which the database gets only afterwards.
inline json recordOf(const Call& call, const std::string& playerId) {
  return playerId == call.playerId ? call.player : recordOf(call.database, playerId, call.now);
}
json cardOf(const Call& call, const std::string& playerId);  // how others see him; null: his record is damaged
json chatCardOf(const json& player);  // what the chat shows of him, such as his level and picture
