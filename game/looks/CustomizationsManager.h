#pragma once
// What heroes wear besides their skin: the trail behind them and the pod that they come down in. Some belong to
// everybody, the others are won or bought for shards.

#include "framework/content/tables/CosmeticTables.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Meta {

class PlayerLegend;

struct CustomizationsDataRaw {
  std::vector<std::string> ownedTrails, ownedDropPads;
  FIELDS(ownedTrails, ownedDropPads)
};

// One trail or one drop pod.
struct Cosmetic {
  std::string id;
  int32_t rarity = 0;
  int32_t code = 0;               // its number in a match's data
  int32_t group = 0, chance = 0;  // for bots, which draw a group and then, weighted by `chance`, one of its looks
  int32_t shards = 0;             // its price; below 1: it isn't sold
  bool isHidden = false;          // true: only players who have it see it
  bool isUnlocked = false;
  bool isEverybodys = false;

  bool canShow() const { return isUnlocked || !isHidden; }
  bool canPurchase() const { return !isUnlocked && shards >= 1; }
};

class CustomizationsManager : public GameManager, public PlayerPart<CustomizationsManager, CustomizationsDataRaw> {
 public:
  enum class Category { Skins, Trails, DropPods };  // heroes manage their skins themselves: this class has none
  NEEDS(m_Tables)
  void Construct(PlayerManager& playerManager);

  const std::vector<Cosmetic>& all(Category category) const { return category == Category::Trails ? m_Trails : m_Pods; }
  const Cosmetic* GetCustomization(Category category, std::string_view id) const;  // null: there is none with this id
  const Cosmetic& GetDefault(Category category) const;  // for players who have chosen none; the same one for everybody
  int GetTrailCode(std::string_view trailId) const { return codeOf(Category::Trails, trailId); }
  int GetDropPadCode(std::string_view podId) const { return codeOf(Category::DropPods, podId); }
  int GetRandomTraiForBot(int matchmakingDifficulty, bool isFtue) {
    return draw(Category::Trails, matchmakingDifficulty, isFtue);
  }
  int GetRandomDropPodForBot(int matchmakingDifficulty, bool isFtue) {
    return draw(Category::DropPods, matchmakingDifficulty, isFtue);
  }

  bool Select(Category category, const std::string& id, PlayerLegend& hero) const;  // false: the look or hero is locked
  engine::Task<bool> Purchase(Category category, std::string id);                   // false: it wasn't bought

 protected:
  void OnLoaded() override;

 private:
  int codeOf(Category category, std::string_view id) const;
  int draw(Category category, int matchmakingDifficulty, bool isFtue);
  void own(Category category, const std::string& id);

  engine::Ref<TablesModule> m_Tables;
  std::vector<Cosmetic> m_Trails, m_Pods;
  RandomSession m_Random;
};

}  // namespace QV::Meta
