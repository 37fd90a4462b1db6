/*
 * Keeps the season that the server sent in m_RawData, and answers questions about its time and its
 * battle effects. Times are worked out on each call from the server's clock, so nothing here has
 * to tick. For a battle, GetRandomBattleEffects() filters the season's effects by the tables, the
 * mode and IsValidBattleEffect(), forms the pairs that CanEffenctsTogether() accepts, and draws
 * one.
 */
#include "game/progression/SeasonManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/pictures/LinkedPictures.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/IHeroBosses.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "game/requests/BattleRequests.h"
#include "simulation/enums/BattleEffect.h"

namespace QV::Meta {

COMPONENT(SeasonManager)

constexpr int64_t DAY = 86400;  // seconds
// Shifts to the season's time zone, rounds down to a whole day and shifts back. With timezoneDiff
// 2 and now 100000: 107200 rounds down to 86400, less 7200 gives 79200, which is 22:00 UTC and
// midnight there. Exactly at midnight, the result is now itself.
int64_t SeasonDataRaw::GetPreviousSeasonMidnigh(int64_t now) const {
  const int64_t shift = int64_t(timezoneDiff) * 3600;
  return (now + shift) / DAY * DAY - shift;
}
int64_t SeasonDataRaw::GetNextSeasonMidnight(int64_t now) const { return GetPreviousSeasonMidnigh(now) + DAY; }
bool SeasonDataRaw::IsLegendaryPlusVariant() const {
  return std::ranges::any_of(seasonPassData, [](const auto& tier) { return tier.plusReward.has_value(); });
}

void SeasonManager::Construct(PlayerManager& playerManager) { receive(playerManager, "seasson"); }

engine::Task<> SeasonManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    // An end of 0 makes secondsToEnd() negative, and so needsNewData() asks for the new season.
    if (battle.result.haveNewSeason) ForceExpire();
  });
  co_return;
}

// The season's pictures are fetched before somebody looks at them.
void SeasonManager::OnLoaded() {
  SeasonUiSettings& look = m_RawData.seasonUiSettings;
  // Must come before the loop, so that the picture fetched is the one that will be shown.
  if (look.primaryIconTexture.empty()) look.primaryIconTexture = m_RawData.imageName;
  for (const std::string& picture : {look.primaryIconTexture, look.bgTexture})
    (void)Corvane::Core::preDownloadPicture(picture);
}

// ---- The season's time

int SeasonManager::seasonPart() const {
  if (!hasSeason()) return -1;
  // Without a length the season counts as a single part; this also keeps the division below from
  // dividing by 0.
  if (m_RawData.partDuration == 0) return 1;
  int64_t since = int64_t(m_PlayerManager->serverTime.currentTimeStamp()) - m_RawData.startTimestamp;
  // With parts of 604800 seconds, 700000 seconds after the start give 1 + 1 = part 2. The cap
  // holds the result at 4 when the clock has run past the last part.
  return int(std::min<int64_t>(1 + since / m_RawData.partDuration, MAX_SEASON_PARTS));
}
int SeasonManager::secondsToEnd() const {
  return int(m_RawData.endTimestamp - int64_t(m_PlayerManager->serverTime.currentTimeStamp()));
}
int SeasonManager::secondsToNewPart() const {
  // Counts back from the end, taking off the parts still to come. In part 2 of 4, with parts of
  // 100 seconds and 250 left: 250 - 100 * 2 = 50. In the last part this equals secondsToEnd().
  return secondsToEnd() - int(m_RawData.partDuration) * (MAX_SEASON_PARTS - seasonPart());
}
std::string SeasonManager::seasonNameLocalization() const {
  return m_RawData.nameLocId.empty() ? "ID_SeasonName1" : m_RawData.nameLocId;
}

// ---- The effects of battles

bool SeasonManager::IsValidBattleEffect(BattleEffect effect, const GameModeSetting& mode,
                                        const NpcsAssetCreator* npcs) {
  bool isHeadHunter = mode.simulationModeType == GameType::HeadHunter;
  switch (effect) {
    case BattleEffect::NoAirdrop:
    case BattleEffect::AirdropOfften: return mode.canCrate();
    case BattleEffect::CoinGift:
    case BattleEffect::CoinSpider:
    case BattleEffect::CoinsSurge:
    case BattleEffect::CoinsInGrid: return mode.simulationModeType == GameType::Plunder;
    // Known NPCs decide by themselves; without them, every mode but HeadHunter is taken to have
    // mercenaries.
    case BattleEffect::ReturningNPCs: return mode.isPvp() && (npcs ? npcs->haveMercs : !isHeadHunter);
    case BattleEffect::ReanimatedNPCs: return npcs ? npcs->haveMercs : !isHeadHunter;
    // From here on, null lets the effect through, since nothing is known that speaks against it.
    case BattleEffect::Mortars: return !npcs || npcs->haveMortars;
    case BattleEffect::ZombieBoss: return !npcs || npcs->haveZombieBosses;
    case BattleEffect::ToxicZombies: return !npcs || npcs->haveToxicZombie;
    case BattleEffect::FieryZombies: return !npcs || npcs->haveFireZombie;
    case BattleEffect::ZombiesSpeedUp:
    case BattleEffect::ArmoredZombies:
    case BattleEffect::HungryZombies:
    case BattleEffect::ZombiesSlowDown:
    case BattleEffect::MoreZombies:
    case BattleEffect::RichZombies:
    case BattleEffect::ReturningZombies: return !npcs || npcs->haveZombies;
    default: return true;
  }
}

// Sorting the two makes the order of the arguments irrelevant. It relies on CoinsSurge coming
// before CoinsInGrid in the enum, as the forbidden pair is written in that order.
bool SeasonManager::CanEffenctsTogether(BattleEffect one, BattleEffect other) {
  return Effects(std::min(one, other), std::max(one, other)) !=
         Effects(BattleEffect::CoinsSurge, BattleEffect::CoinsInGrid);
}

std::optional<engine::Color> SeasonManager::GetEffectGuiColor(BattleEffect effect) const {
  const auto* row = m_Tables->tables().need<BattleModifiers>().GetRow(nameOf(effect));
  if (!row || row->Color.empty()) return std::nullopt;
  engine::Color color;
  // The table holds the bare text, and the quotes turn it into a JSON string that the reader
  // accepts.
  readJsonText('"' + row->Color + '"', color);
  return color;
}

SeasonManager::Effects SeasonManager::GetRandomBattleEffects(int limit, const GameModeSetting& mode,
                                                             const NpcsAssetCreator* npcs) const {
  engine::logInfo("#BATTLE_EFFECTS# generating battle effects with limit: " + std::to_string(limit));
  Effects none{BattleEffect::None, BattleEffect::None};
  // No effects are wanted or the season has none: a normal case, so no error is logged, unlike
  // when the filters leave nothing.
  if (limit < 1 || m_RawData.battleModifiers.empty()) return none;

  const auto& table = m_Tables->tables().need<BattleModifiers>();
  const std::vector<std::string>& allowed = mode.allowedModifiers();
  // Names that the enum or the table doesn't know are skipped, so one unknown name doesn't spoil
  // the draw. The limit itself is excluded: 3 admits a difficulty of 2, but not 3. A mode with an
  // empty list allows every effect.
  auto possible = [&](const std::string& name) -> std::optional<BattleEffect> {
    auto effect = named<BattleEffect>(name);
    const BattleModifiersRow* row = table.GetRow(name);
    bool isAllowed = allowed.empty() || std::find(allowed.begin(), allowed.end(), name) != allowed.end();
    if (!effect || !row || row->Difficulty >= limit || !isAllowed) return std::nullopt;
    if (effect == BattleEffect::HeroBosses && !(m_HeroBosses && m_HeroBosses->canBossModifier())) return std::nullopt;
    return IsValidBattleEffect(*effect, mode, npcs) ? effect : std::nullopt;
  };
  // Pairs, with a list for each first effect. A list is drawn first, so that all first effects are equally likely.
  std::vector<std::vector<Effects>> candidates;
  // An effect without a fitting partner drops out here. If one effect has 1 pair and another has
  // 3, the single pair is drawn with a chance of 1/2 and each of the three with 1/6.
  for (const auto& [name, partners] : m_RawData.battleModifiers) {
    auto first = possible(name);
    if (!first) continue;
    std::vector<Effects> pairs;
    for (const std::string& partner : partners)
      if (auto second = possible(partner); second && CanEffenctsTogether(*first, *second))
        pairs.push_back({*first, *second});
    if (!pairs.empty()) candidates.push_back(std::move(pairs));
  }
  if (candidates.empty()) {
    engine::logError("FAILED BATTLE EFFECTS FROM SEASON DATA, use none");
    return none;
  }
  // Needs a list that isn't empty. The check above ensures it for candidates, and only filled
  // lists were added to it.
  const auto oneOf = [](const auto& all) -> const auto& {
    return all[size_t(engine::Random::between(0, int(all.size())))];
  };
  const Effects drawn = oneOf(oneOf(candidates));
  engine::logInfo("#BATTLE_EFFECTS# " + std::string(nameOf(drawn.first)) + " and " + std::string(nameOf(drawn.second)));
  return drawn;
}

}  // namespace QV::Meta
