/*
 * Keeps the icons and titles the player owns and wears, and picks such looks for bots. Ids become
 * owned through the reward handlers that Construct registers, or through InitIcons once a hero is
 * picked. Selecting an icon or title checks ownership, changes the local data, buffers a command
 * for the server and then publishes an event, without waiting for a reply. Bots' looks are drawn
 * from the game's tables with one shared random session, so a draw changes what the next ones
 * give.
 */
#include "game/looks/PlayerCustomizationInventory.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Value.h"
#include "framework/content/config/JsonFields.h"
#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

COMPONENT(PlayerCustomizationInventory)

void PlayerCustomizationInventory::Construct() {
  m_Random = RandomSession(engine::Random::between(0, INT32_MAX));
  m_PlayerManager->AddDataObject<CustomizationInventory>(m_Icons, "playerData/icons");
  m_PlayerManager->AddDataObject<CustomizationInventory>(m_Titles, "playerData/titles");
  // For these two reward types `amount` carries the id, not a quantity: an icon reward with amount
  // 61 makes icon 61 owned. The lambdas copy the pointer `inventory`, since the loop variable is
  // gone by the time a reward comes.
  for (auto [type, inventory] :
       {std::pair(RewardType::PlayerIco, &m_Icons), std::pair(RewardType::PlayerTitle, &m_Titles)})
    m_PlayerManager->data.onReward(
        type, this, [inventory](const RewardDataRaw& reward) { inventory->add(reward.amount); },
        [inventory](const RewardDataRaw& reward) { return inventory->has(reward.amount); });
}

engine::Task<> PlayerCustomizationInventory::InitAsync() {
  hear<Server::PickHeroServerAction>([this](const auto& picked) { InitIcons(picked.pickedHero); });
  co_return;
}

// ---- The player's own icon, title and flag

int PlayerCustomizationInventory::GetSelectedIco() const {
  return m_Icons.selected() != 0 ? m_Icons.selected() : GetDefaultPlayerIcon();
}
int PlayerCustomizationInventory::GetDefaultPlayerIcon() const {
  const auto& rows = m_Tables->tables().need<Icons>().rows;
  return rows.empty() ? 0 : rows.front().IconID;
}
bool PlayerCustomizationInventory::SelectIco(int icoId) {
  if (!OwnsIcon(icoId)) return false;
  // The choice is stored before the event goes out, so a listener that calls GetSelectedIco gets
  // the new icon.
  m_Icons.select(icoId);
  m_ServerModule->BufferAction(Server::ChangePlayerIcoCommand(icoId));
  m_EventAggregator->Publish(Events::PlayerIcoChanged{icoId});
  return true;
}
std::vector<int> PlayerCustomizationInventory::GetAllIcons() const {
  std::vector<int> all;
  for (const IconsRow& row : m_Tables->tables().need<Icons>().rows)
    if (!row.Hidden || OwnsIcon(row.IconID)) all.push_back(row.IconID);
  return all;
}
int PlayerCustomizationInventory::iconOfHero(const std::string& heroId) const {
  const HeroesRow* row = m_Tables->tables().need<Heroes>().GetRow(heroId);
  return row ? row->Icon : 0;
}
// Adds before it selects, so that the selected icon is one he owns. A hero without a row gives 0,
// which GetSelectedIco replaces by the default icon. No command is buffered here.
void PlayerCustomizationInventory::InitIcons(const std::string& heroId) {
  m_Icons.add(iconOfHero(heroId));
  m_Icons.select(iconOfHero(heroId));
}

bool PlayerCustomizationInventory::SelectTitle(int titleId) {
  if (!OwnsTitle(titleId)) return false;
  m_Titles.select(titleId);
  m_ServerModule->BufferAction(Server::ChangePlayerTitleCommand(titleId));
  m_EventAggregator->Publish(Events::PlayerTitleChanged{titleId});
  return true;
}
std::vector<int> PlayerCustomizationInventory::GetAllTitles(const LocalizationModule& texts) const {
  std::vector<TitlesRow> rows = m_Tables->tables().need<Titles>().rows;
  std::erase_if(rows, [this](const TitlesRow& row) { return row.Hidden && !OwnsTitle(row.TitleID); });
  // Tuples compare from the left and false sorts before true: "no title" first, then owned before
  // not owned, then the lower rarity, then the localized text. An owned title of rarity 3 thus
  // precedes a missing one of rarity 1.
  std::ranges::stable_sort(rows, {}, [&](const TitlesRow& row) {
    return std::tuple(row.TitleID != NULL_TITLE_ID, !OwnsTitle(row.TitleID), row.Rarity,
                      texts.Localize(GetTitleText(row.TitleID)));
  });
  std::vector<int> all;
  for (const TitlesRow& row : rows) all.push_back(row.TitleID);
  return all;
}
bool PlayerCustomizationInventory::ownsAllTitles() const {
  return std::ranges::all_of(m_Tables->tables().need<Titles>().rows,
                             [this](const TitlesRow& row) { return OwnsTitle(row.TitleID); });
}
namespace {
struct TitleLook {
  std::string color;
  FIELDS(color)
};
}  // namespace
// Reads the colour from the JSON in the row's GuiData. An unknown title, an empty text or an empty
// colour gives none; text that fails to parse is logged and gives none too, so a bad row costs a
// title its colour but stops no window.
std::optional<engine::Color> PlayerCustomizationInventory::GetTitleColor(int titleId) const {
  const auto& rows = m_Tables->tables().need<Titles>().rows;
  const auto row = std::ranges::find(rows, titleId, &TitlesRow::TitleID);
  if (row == rows.end() || row->GuiData.text.empty()) return std::nullopt;
  try {
    const auto look = jsonfields::fromText<TitleLook>(row->GuiData.text);
    if (look.color.empty()) return std::nullopt;
    engine::Color color;
    engine::read(engine::Value{.text = look.color}, color);
    return color;
  } catch (const std::exception& error) {
    engine::logWarning("#Titles# the look of title " + std::to_string(titleId) + ": " + error.what());
  }
  return std::nullopt;
}

void PlayerCustomizationInventory::SelectFlag(int flag) {
  m_PlayerManager->data.setPlayerFlag(flag);
  m_ServerModule->BufferAction(Server::ChangePlayerFlagCommand(flag));
  m_EventAggregator->Publish(Events::PlayerFlagChanged{flag});
}
std::vector<int> PlayerCustomizationInventory::GetAllFlagIds() const {
  std::vector<int> all;
  for (const FlagsRow& row : m_Tables->tables().need<Flags>().rows) all.push_back(row.ID);
  return all;
}

// ---- Icons, titles and flags of bots

// Draws a row of the group, weighted by `Chance`. Null: no row of the group has a chance.
template <class Row> static const Row* drawOf(const std::vector<Row>& rows, int group, RandomSession& random) {
  std::vector<int32_t> chances;
  // Rows of other groups stay in the list with the chance 0, so that the drawn index fits `rows`.
  // Groups 1, 2, 1 with chances 30, 50, 70 give 30, 0, 70 for group 1.
  for (const Row& row : rows) chances.push_back(row.Group == group ? row.Chance : 0);
  const Row* drawn = rows.empty() ? nullptr : &rows[drawWeighted(chances, random)];
  // Checks the drawn row again: if the chances add up to 0, the index means nothing and the row
  // may be of another group.
  return drawn && drawn->Group == group && drawn->Chance > 0 ? drawn : nullptr;
}

int PlayerCustomizationInventory::GetRandomIco(const std::string& heroId, int matchmakingDifficulty, bool isFtue) {
  const auto* looks = m_Tables->tables().need<BotCustomizations>().GetCustomizationRow(matchmakingDifficulty);
  if (isFtue || !looks) return iconOfHero(heroId);
  // Two draws from the same session: first a group for this difficulty, then a row of that group.
  // If the group yields no row, the bot gets his hero's icon.
  const auto* drawn = drawOf(m_Tables->tables().need<Icons>().rows, looks->GetRandomIcoGroup(m_Random), m_Random);
  return drawn ? drawn->IconID : iconOfHero(heroId);
}
int PlayerCustomizationInventory::GetRandomTitle(int matchmakingDifficulty, bool isFtue) {
  const auto* looks = m_Tables->tables().need<BotCustomizations>().GetCustomizationRow(matchmakingDifficulty);
  if (isFtue || !looks) return NULL_TITLE_ID;
  const auto* drawn = drawOf(m_Tables->tables().need<Titles>().rows, looks->GetRandomTitleGroup(m_Random), m_Random);
  return drawn ? drawn->TitleID : NULL_TITLE_ID;
}
int PlayerCustomizationInventory::GetRandomFlag(std::string_view region) {
  return m_Tables->tables().need<Flags>().GetRandomFlagForRegion(region, m_Random);
}

}  // namespace QV::Meta
