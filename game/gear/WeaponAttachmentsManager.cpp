/*
 * Keeps the record of the player's gear: the copies of each piece by quality, and for each slot
 * its level, its blueprints and what each hero wears. Equipping changes the record without waiting
 * for an answer, while upgrades and merges change it only after a successful request; rewards
 * arrive through the handlers that Construct registers. Questions about merging end in the table
 * of mergings, and questions about stats go to the rules that build() makes from the tables, so
 * build() has to run before them.
 */
#include "game/gear/WeaponAttachmentsManager.h"

#include <climits>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Blueprints.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/gear/GearEvents.h"
#include "game/gear/match/GearInMatch.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

COMPONENT(WeaponAttachmentsManager)

void WeaponAttachmentsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/attachments");
  // Gives the slots and rules a valid state before the first record arrives. OnLoaded repeats it,
  // as a loaded record may list fewer slots.
  build();
  playerManager.data.onReward(RewardType::WeaponAttachment, this,
                              [this](const RewardDataRaw& reward) { give(reward); });
  playerManager.data.onReward(RewardType::Blueprint, this,
                              [this](const RewardDataRaw& reward) { giveBlueprints(reward); });
}

void WeaponAttachmentsManager::build() {
  m_Gear.emplace(m_Tables->tables());
  // The rules are made by m_Gear, so it has to be replaced first.
  m_Rules = m_Gear->CreateGameConfig();
  m_RawData.slots.resize(SLOTS);
}

void WeaponAttachmentsManager::OnLoaded() {
  build();
  // Unknown pieces are only logged and stay in the record.
  for (const auto& [id, copies] : m_RawData.items)
    if (!m_Tables->tables().need<waDefinition>().GetRow(id)) engine::logError("#WA# there is no piece called " + id);
  m_EventAggregator->Publish(Events::WeaponAttachmentsChanged());
}

// ---- What the player has

const waDefinitionRow& WeaponAttachmentsManager::rowOf(const std::string& pieceId) const {
  const waDefinition& all = m_Tables->tables().need<waDefinition>();
  const waDefinitionRow* row = all.GetRow(pieceId);
  // An unknown id falls back to the first row, so the table must not be empty. The result refers
  // to the table's own rows, which GetBaseStats relies on.
  return row ? *row : all.rows.front();
}
WeaponAttachmentSlot WeaponAttachmentsManager::GetAttachmentSlot(const std::string& pieceId) const {
  return WeaponAttachmentSlot(rowOf(pieceId).Slot);
}

// Turns counts into one entry per copy: copies {2, 0, 1} become two pieces of quality 0 and one of
// quality 2. If `wearer` has the piece of quality 0 on, only one of those two is listed.
std::vector<AttachmentRaw> WeaponAttachmentsManager::GetAllItemsInInventory(const std::string& wearer) const {
  std::vector<AttachmentRaw> all;
  for (const auto& [id, copies] : m_RawData.items) {
    if (!m_Tables->tables().need<waDefinition>().GetRow(id)) continue;  // an unknown piece, which OnLoaded has logged
    const AttachmentRaw* worn = GetSlot(GetAttachmentSlot(id)).GetEquippedAttachment(wearer);
    for (int quality = 0; quality < int(copies.size()); quality++) {
      const AttachmentRaw piece{id, quality};
      // This is -1 if a worn piece has no copy counted, which would become a huge number as
      // size_t.
      const int count = copies[size_t(quality)] - int(worn && *worn == piece);
      all.insert(all.end(), size_t(std::max(count, 0)), piece);
    }
  }
  return all;
}

// ---- What the player does with his gear

// One copy of a piece is enough for any number of heroes. `all`: every hero wears the piece from now on.
bool WeaponAttachmentsManager::EquipAttachment(const std::string& heroId, const AttachmentRaw& piece, bool all) {
  if (m_RawData.GetItemCount(piece) < 1) {
    engine::logWarning("#WA# try equip not owned attachment " + piece.id);
    return false;
  }
  // A slot holds one piece per hero, so this replaces what he wore there.
  auto& equipped = m_RawData.GetSlot(GetAttachmentSlot(piece.id)).equipped;
  equipped[heroId] = piece;
  for (const HeroesRow& hero : m_Tables->tables().need<Heroes>().rows)
    if (all && hero.Used) equipped[hero.Id] = piece;
  m_ServerModule->BufferAction(Server::EquipAttachmentCommand(heroId, piece.id, piece.quality, all));
  m_EventAggregator->Publish(Events::WeaponAttachmentsChanged());
  return true;
}

// Levels count from 1 and rows from 0, so level 3 is rows[2], and the rows must be in order of
// level. Null tells callers that a slot has no further level.
const waSlotLevelsRow* WeaponAttachmentsManager::GetSlotConfigRow(int level) const {
  const auto& rows = m_Tables->tables().need<waSlotLevels>().rows;
  return level < 1 || size_t(level) > rows.size() ? nullptr : &rows[size_t(level) - 1];
}

int WeaponAttachmentsManager::blueprintsToTheTop(WeaponAttachmentSlot slot) const {
  const AttachmentSlotRaw& state = GetSlot(slot);
  // The `::` reaches the free function, which this method's name hides. With 50 blueprints needed
  // and 70 in hand the result is 0, not -20.
  return std::max(::blueprintsToTheTop(m_Tables->tables(), state.level) - state.blueprints, 0);
}

bool WeaponAttachmentsManager::ftueAllSlotsAreDefaultLevel() const {
  return std::ranges::all_of(m_RawData.slots, [](const AttachmentSlotRaw& slot) { return slot.level <= 1; });
}
// As soon as one slot is above level 1, no further level is free, even while the tutorial is still
// open.
bool WeaponAttachmentsManager::isNextLevelFree() const {
  return ftueAllSlotsAreDefaultLevel() && !m_PlayerManager->data.IsTutorialCompleted(TutorialId::GearEquipAndLevel);
}

// Checks level and blueprints, then lets buy() handle the price and the request, and changes the
// record only on success. With 20 blueprints needed and 12 in the slot, `missing` is 8 and nothing
// is bought.
engine::Task<bool> WeaponAttachmentsManager::UpgradeSlot(WeaponAttachmentSlot slot) {
  const waSlotLevelsRow* next = GetSlotConfigRow(GetSlot(slot).level + 1);
  if (!next) co_return false;
  const bool isFree = isNextLevelFree();
  // Copied before the wait, because `next` points into the tables. The record and the event then
  // use the same numbers as the purchase.
  const int level = next->Level, blueprints = isFree ? 0 : next->Blueprints, bucks = isFree ? 0 : next->Bucks;
  const int missing = blueprints - GetSlot(slot).blueprints;
  if (missing > 0) {
    m_EventAggregator->Publish(Events::NotEnoughBlueprints{slot, missing});
    co_return false;
  }
  auto upgrade = std::make_shared<Server::UpgradeAttachmentSlotAction>(int(slot), level, isFree);
  const bool isRaised = co_await m_PlayerManager->buy(bucks, Wallet::Currency::Bucks, upgrade);
  if (!isRaised) co_return false;
  // Looked up after the wait, as the record may have been loaded anew in the meantime.
  AttachmentSlotRaw& raised = m_RawData.GetSlot(slot);
  raised.level = level;
  raised.blueprints -= blueprints;
  m_EventAggregator->Publish(Events::WeaponAttachmentsSlotLeveledUp{slot, level, blueprints, bucks});
  co_return true;
}

// ---- Merging

static const waMergingsRow* mergingOf(ConfigurationsModule& tables, int quality) {
  for (const waMergingsRow& row : tables.need<waMergings>().rows)
    if (row.item1Quality == quality) return &row;
  return nullptr;
}

std::optional<WeaponAttachmentsManager::MergeNeed> WeaponAttachmentsManager::NeedConcreteMergeItem(
    const AttachmentRaw& first, int place) const {
  const waMergingsRow* row = mergingOf(m_Tables->tables(), first.quality);
  if (!row) return std::nullopt;
  // A code is a letter and a quality: "s2" asks for the same piece at quality 2, "t2" for any
  // piece of the same slot at quality 2.
  const std::string& code = place == 1 ? row->Item2 : row->Item3;
  // Without both letter and number, nothing fits this place, and CanMergeWith refuses every piece
  // for it.
  if (code.size() < 2) return std::nullopt;
  return MergeNeed{{first.id, std::atoi(code.c_str() + 1)}, code[0] == 't'};
}

bool WeaponAttachmentsManager::CanMergeWith(const AttachmentRaw& first, const AttachmentRaw& other, int place) const {
  const auto need = NeedConcreteMergeItem(first, place);
  if (!need || need->piece.quality != other.quality) return false;
  return need->isAnyOfSlot ? GetAttachmentSlot(first.id) == GetAttachmentSlot(other.id) : first.id == other.id;
}

// The pieces are taken by value, so they live in the coroutine's frame and the references to them
// stay valid across the wait.
engine::Task<bool> WeaponAttachmentsManager::MergeAttachments(std::array<AttachmentRaw, 3> pieces) {
  const auto& [first, second, third] = pieces;
  if (!CanMergeWith(first, second, 1) || !CanMergeWith(first, third, 2)) {
    engine::logWarning("#WA# can not merge together " + first.id + " + " + second.id + " + " + third.id);
    co_return false;
  }
  // Equal pieces need a copy each: three times the same piece takes three copies, not one.
  for (const AttachmentRaw& piece : pieces)
    if (m_RawData.GetItemCount(piece) < std::count(pieces.begin(), pieces.end(), piece)) {
      engine::logWarning("#WA# try merge not owned attachment");
      co_return false;
    }
  using Merge = Server::MergeAttachmentsAction;
  auto merge = std::make_shared<Merge>(Merge::Piece{first.id, first.quality}, Merge::Piece{second.id, second.quality},
                                       Merge::Piece{third.id, third.quality});
  co_await m_ServerModule->LoadRequest(merge);
  if (!merge->isSuccess()) co_return false;
  const WeaponAttachmentSlot slot = GetAttachmentSlot(first.id);
  // The result is the first piece one quality higher: three of quality 2 become one of quality 3.
  m_RawData.AddAttachment({first.id, first.quality + 1}, 1);
  m_RawData.RemoveAndFix(first, slot, true);
  m_RawData.RemoveAndFix(second, slot, false);
  m_RawData.RemoveAndFix(third, slot, false);
  m_EventAggregator->Publish(Events::WeaponAttachmentsChanged());
  m_EventAggregator->Publish(Events::WeaponAttachmentsMerged{first.id, first.quality + 1});
  co_return true;
}

// Finds the last quality, in table order, before the first row that asks for anything but two more
// of the same piece. Rows with s0 and s0, s1 and s1, then s2 and t2 give 1. If the first row
// already differs, the result is -1 and CanMergeAll finds nothing.
int WeaponAttachmentsManager::mergedAtOnce() const {
  int best = -1;
  for (const waMergingsRow& row : m_Tables->tables().need<waMergings>().rows) {
    const std::string same = "s" + std::to_string(row.item1Quality);
    if (row.Item2 != same || row.Item3 != same) break;
    best = row.item1Quality;
  }
  return best;
}
bool WeaponAttachmentsManager::CanMergeAll() const { return CanMergeAnything(mergedAtOnce()); }

// Unlike MergeAttachments, this works out nothing itself: the server's answer replaces the whole
// record. After a failed request the list is empty and the record unchanged.
engine::Task<std::vector<RewardDataRaw>> WeaponAttachmentsManager::MergeAll() {
  auto merge = std::make_shared<Server::MergeAllAction>();
  co_await m_ServerModule->LoadRequest(merge);
  if (!merge->isSuccess()) co_return std::vector<RewardDataRaw>();
  Load(merge->serverResult->attachments.as<AttachmentsInventoryRaw>());
  co_return merge->serverResult->rewards;
}

// ---- Rewards

void WeaponAttachmentsManager::give(const RewardDataRaw& reward) {
  AttachmentRaw piece;
  if (!reward.param.empty()) readJsonText(reward.param, piece);
  // Checked before adding, so that the record gets no piece or quality that the tables and the
  // rules can't look up.
  const bool isKnown = m_Tables->tables().need<waDefinition>().GetRow(piece.id);
  if (!isKnown || piece.quality < 0 || size_t(piece.quality) >= GEAR_QUALITIES)
    return engine::logError("#WA# there is no piece " + reward.param);
  m_RawData.AddAttachment(piece, reward.amount);
  m_EventAggregator->Publish(Events::WeaponAttachmentsChanged());
}

void WeaponAttachmentsManager::giveBlueprints(const RewardDataRaw& reward) {
  // Here `param` is the name of a slot, not JSON as in give().
  const auto slot = named<WeaponAttachmentSlot>(reward.param);
  if (!slot) return engine::logError("#WA# there is no slot " + reward.param);
  m_RawData.GetSlot(*slot).blueprints += NumberTools::ForceConvertToInt(reward.addDetails, reward.amount);
  m_EventAggregator->Publish(Events::BlueprintBalanceChanged{*slot});
}

// ---- What needs the player's attention

bool WeaponAttachmentsManager::CanUpgradeSlot(WeaponAttachmentSlot id, const std::string& heroId, int heroLevel) const {
  const AttachmentSlotRaw& slot = GetSlot(id);
  const AttachmentRaw* worn = slot.GetEquippedAttachment(heroId);
  const waSlotLevelsRow* next = GetSlotConfigRow(slot.level + 1);
  // Only blueprints are compared here, not the bucks that UpgradeSlot also asks for.
  if (!worn || !next || slot.blueprints < next->Blueprints) return false;
  // The level that counts also depends on the hero's level and the piece's quality, so a higher
  // slot level alone may bring him nothing.
  return GetUsedLevel(next->Level, heroLevel, worn->quality) > GetUsedLevel(slot.level, heroLevel, worn->quality);
}

// Whether `all` holds two more pieces that can be merged with `first`.
bool WeaponAttachmentsManager::CanMerge(const AttachmentRaw& first, const std::vector<AttachmentRaw>& all) const {
  // The first piece is skipped by its position, not its value, because equal copies may fill the
  // other places. With three equal pieces that merge, the second raises `place` to 2 and the third
  // to 3.
  const auto laid = std::find(all.begin(), all.end(), first);
  int place = 1;
  for (auto other = all.begin(); other != all.end() && place < 3; ++other)
    place += other != laid && CanMergeWith(first, *other, place);
  return place == 3;
}
bool WeaponAttachmentsManager::CanMergeAnything(int bestQuality) const {
  const std::vector<AttachmentRaw> all = GetAllItemsInInventory();
  for (size_t i = 0; i < all.size(); i++) {
    const bool isNew = i == 0 || all[i] != all[i - 1];  // equal pieces follow each other in the list
    if (isNew && all[i].quality <= bestQuality && CanMerge(all[i], all)) return true;
  }
  return false;
}

bool WeaponAttachmentsManager::isBetterThanWorn(const AttachmentRaw& piece, const std::string& heroId) const {
  const AttachmentRaw* worn = GetSlot(GetAttachmentSlot(piece.id)).GetEquippedAttachment(heroId);
  // In an empty slot any piece is better; equal quality is not.
  return !worn || worn->quality < piece.quality;
}

bool WeaponAttachmentsManager::ShowGearRedBadgeForHero(const std::string& heroId, int heroLevel) const {
  for (int i = 0; i < SLOTS; i++)
    if (CanUpgradeSlot(WeaponAttachmentSlot(i), heroId, heroLevel)) return true;
  // The copy this hero wears is left out, but the merge check below looks at the inventory without
  // regard to him.
  const std::vector<AttachmentRaw> all = GetAllItemsInInventory(heroId);
  return CanMergeAnything() || std::any_of(all.begin(), all.end(),
                                           [&](const AttachmentRaw& piece) { return isBetterThanWorn(piece, heroId); });
}

// ---- What gear is worth

StatBonuses WeaponAttachmentsManager::GetCurrentStats(PlayerAbility hero, const std::string& heroId,
                                                      int heroLevel) const {
  // The bonuses come from the same rules as GetMaxStats, applied to a player made up for this
  // purpose with what the hero wears in the record.
  RuntimePlayer player;
  player.playerAbility = hero;
  player.heroLevel = heroLevel;
  m_Gear->FillAttachments(player, m_RawData, heroId);
  return m_Rules->GetBonuses(player);
}

// Tries each piece alone at the highest level and quality, gathers the results by slot, and adds
// up the slots. Pieces of the same slot must not be summed, since a hero wears only one of them.
StatBonuses WeaponAttachmentsManager::GetMaxStats(PlayerAbility hero) const {
  constexpr uint8_t TOP_LEVEL = 255;    // more than any slot has: the tables limit it
  std::map<int32_t, StatBonuses> best;  // by slot
  const auto& pieces = m_Tables->tables().need<waDefinition>().rows;
  for (size_t i = 0; i < pieces.size(); i++) {
    RuntimePlayer player;
    player.playerAbility = hero;
    player.heroLevel = TOP_LEVEL;
    // Pieces are numbered from 1 in the order of the rows, so rows[0] has number 1.
    player.attachments.attachments[0] = {TOP_LEVEL, uint16_t(i + 1), uint8_t(GEAR_QUALITIES - 1)};
    best[pieces[i].Slot].Upgrade(m_Rules->GetBonuses(player));
  }
  StatBonuses sum;
  for (const auto& [slot, bonuses] : best) sum.SumWith(bonuses);
  return sum;
}

std::vector<WeaponAttachmentsManager::BaseStat> WeaponAttachmentsManager::GetBaseStats(const AttachmentRaw& piece,
                                                                                       int usedLevel) const {
  const auto& pieces = m_Tables->tables().need<waDefinition>().rows;
  // The distance between the two addresses is the row's index, which works only while rowOf
  // returns a reference and not a copy.
  const WeaponAttachmentDefinition& definition =
      m_Rules->attachmentDefinitions.at(size_t(&rowOf(piece.id) - pieces.data()) + 1);
  std::vector<BaseStat> stats;
  for (int32_t index : {definition.base1Index, definition.base2Index}) {
    // A negative index means that the piece lacks this base stat.
    if (index < 0) continue;
    const WeaponAttachmentBaseStats& base = m_Rules->stats.at(size_t(index));
    // Levels beyond the list use its last entry: with 11 entries, level 15 reads entry 10.
    const size_t level = std::min(size_t(usedLevel), base.bonusPromile.size() - 1);
    stats.push_back({base.statType, base.bonusPromile[level].at(size_t(piece.quality))});
  }
  return stats;
}

// A key's place in the row is the quality it belongs to: the key at place 3 is reported with
// quality 3. Keys without a row among the skills are passed over.
std::vector<WeaponAttachmentsManager::PieceSkill> WeaponAttachmentsManager::GetSkillsForGear(const std::string& pieceId,
                                                                                             PlayerAbility hero) const {
  std::vector<PieceSkill> all;
  const std::vector<std::string>& keys = rowOf(pieceId).skills;
  for (int quality = 0; quality < int(keys.size()); quality++)
    if (const waSkillsRow* skill = m_Tables->tables().need<waSkills>().GetRow(keys[size_t(quality)]))
      if (const int32_t value = skill->values.at(size_t(hero)); value != 0)  // else his ability has no use for it
        all.push_back({skill->Key, quality, value});
  return all;
}

// Sets only `level` and `diff`; the rest of `slots` comes back as it was given.
AttachmentSlotsData WeaponAttachmentsManager::FillDiffForGame(AttachmentSlotsData slots, const std::string& heroId,
                                                              int heroLevel) const {
  int sum = 0, most = 0, least = INT_MAX;
  for (const AttachmentSlotRaw& slot : m_RawData.slots) {
    const AttachmentRaw* worn = slot.GetEquippedAttachment(heroId);
    if (!worn) continue;
    const int level = GetUsedLevel(slot.level, heroLevel, worn->quality);
    sum += level;
    most = std::max(most, level);
    least = std::min(least, level);
  }
  slots.level = sum;
  // Empty slots count as 0 in the mean, as the sum is divided by all SLOTS, but they don't lower
  // `least`.
  const int mean = sum / SLOTS;
  // The larger distance from the mean: with mean 5, most 9 and least 2 it is 4. With nothing worn
  // `most` is 0, which keeps the INT_MAX in `least` out of the result.
  slots.diff = most == 0 ? 0 : std::max(most - mean, mean - least);
  return slots;
}

}  // namespace QV::Meta
