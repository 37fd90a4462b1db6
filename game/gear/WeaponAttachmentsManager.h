#pragma once
// The player's gear: what his heroes wear makes them stronger. He finds pieces, merges three into a better one, and
// upgrades the six slots; a slot's level strengthens every piece in it.

#include "game/flow/player/PlayerPart.h"
#include "game/gear/match/GearInMatch.h"

namespace QV::Meta {

class WeaponAttachmentsManager : public GameManager,
                                 public PlayerPart<WeaponAttachmentsManager, AttachmentsInventoryRaw> {
 public:
  static constexpr int SLOTS = memberCount<WeaponAttachmentSlot>();
  NEEDS(m_ServerModule, m_Tables)
  void Construct(PlayerManager& playerManager);

  // ---- What the player has
  const AttachmentsInventoryRaw& record() const { return m_RawData; }
  const AttachmentSlotRaw& GetSlot(WeaponAttachmentSlot slot) const { return m_RawData.slots.at(size_t(slot)); }
  WeaponAttachmentSlot GetAttachmentSlot(const std::string& pieceId) const;
  // Each copy of each piece, except those that the hero `wearer` wears.
  std::vector<AttachmentRaw> GetAllItemsInInventory(const std::string& wearer = "") const;

  // ---- What the player does with his gear
  bool EquipAttachment(const std::string& heroId, const AttachmentRaw& piece, bool all);  // false: he doesn't have it
  const waSlotLevelsRow* GetSlotConfigRow(int level) const;   // null: there is no such level
  int blueprintsToTheTop(WeaponAttachmentSlot slot) const;    // how many more the slot can use, beside those he has
  engine::Task<bool> UpgradeSlot(WeaponAttachmentSlot slot);  // false: he can't pay, or the server refused
  bool ftueAllSlotsAreDefaultLevel() const;
  bool isNextLevelFree() const;  // the player has never upgraded a slot, nor finished the lesson about it

  // A merge turns three pieces into a better form of the first one. MergeNeed says what the second or the third piece
  // must be.
  struct MergeNeed {
    AttachmentRaw piece;
    bool isAnyOfSlot;  // any piece of the slot will do, if it has that quality
  };
  // `place`: 1 for the merge's second piece, 2 for its third. Returns none if no better form of `first` exists.
  std::optional<MergeNeed> NeedConcreteMergeItem(const AttachmentRaw& first, int place) const;
  bool CanMergeWith(const AttachmentRaw& first, const AttachmentRaw& other, int place) const;
  engine::Task<bool> MergeAttachments(std::array<AttachmentRaw, 3> pieces);
  // Does all merges that need three equal pieces, and returns the new pieces.
  engine::Task<std::vector<RewardDataRaw>> MergeAll();
  bool CanMergeAll() const;

  // ---- What needs the player's attention
  // Whether there are enough blueprints, and the piece that the hero wears in the slot gets better by them.
  bool CanUpgradeSlot(WeaponAttachmentSlot slot, const std::string& heroId, int heroLevel) const;
  bool ftueHasAnyGear() const { return !m_RawData.items.empty(); }
  bool CanMergeAnything(int bestQuality = int(GEAR_QUALITIES)) const;
  bool CanMerge(const AttachmentRaw& first, const std::vector<AttachmentRaw>& all) const;  // all: the whole inventory
  bool isBetterThanWorn(const AttachmentRaw& piece, const std::string& heroId) const;
  bool ShowGearRedBadgeForHero(const std::string& heroId, int heroLevel) const;

  // ---- What gear is worth
  StatBonuses GetCurrentStats(PlayerAbility hero, const std::string& heroId, int heroLevel) const;
  StatBonuses GetMaxStats(PlayerAbility hero) const;  // with the best piece in each slot
  // A slot's level, as far as the hero's level and the piece's quality let it count.
  int GetUsedLevel(int slotLevel, int heroLevel, int quality) const {
    return m_Rules->GetStatLevel(slotLevel, heroLevel, quality);
  }
  int GetLevelLimit(int quality) const { return m_Rules->qualityLimit.at(size_t(quality)); }
  struct BaseStat {
    int32_t type;  // WeaponAttachmentBaseStats::Stat
    int promile;   // in thousandths of the hero's own value
  };
  std::vector<BaseStat> GetBaseStats(const AttachmentRaw& piece, int usedLevel) const;
  struct PieceSkill {
    std::string id;  // Key of its row in waSkills.json
    int quality;     // lowest quality at which a piece has it
    int value;
  };
  std::vector<PieceSkill> GetSkillsForGear(const std::string& pieceId, PlayerAbility hero) const;

  // Returns the server's `slots`, with `level` and `diff` computed anew from GetUsedLevel() of the hero's gear.
  AttachmentSlotsData FillDiffForGame(AttachmentSlotsData slots, const std::string& heroId, int heroLevel) const;

 protected:
  void OnLoaded() override;

 private:
  void build();
  void give(const RewardDataRaw& reward);
  void giveBlueprints(const RewardDataRaw& reward);
  const waDefinitionRow& rowOf(const std::string& pieceId) const;
  int mergedAtOnce() const;  // the best quality that MergeAll merges

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  std::optional<GearInMatch> m_Gear;
  std::unique_ptr<WeaponAttachments> m_Rules;
};

}  // namespace QV::Meta
