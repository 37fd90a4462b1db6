#pragma once
// Names and looks of the ranks 0 to 13. Ranks 1 to 12 form groups of three, such as Gold III, Gold II and Gold I.

#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/presets/RankGroups.h"
#include "framework/texts/LocalizationModule.h"

namespace QV::Gui {

struct RanksGui {
  static constexpr int MAX_RANK = ::MAX_RANK;
  static RankGroup RankGroupFromRankInt(int rank) { return rankGroupOf(rank); }
  static int TierFromRank(int rank) {  // 3 is the lowest tier of a group; -1: the rank has none
    return rank == 0 ? 1 : rank > 0 && rank < MAX_RANK ? 3 - (rank - 1) % 3 : -1;
  }
  static bool IsRankNewRankGroup(int rank) { return rank % 3 == 1; }
  static int FlipRankIndex(int index) { return MAX_RANK - index; }  // its place in a list from the best rank down
  static const DataPresets::RankPreset& GetPreset(int rank) {
    return DataPresets::preset<DataPresets::RankPreset>(RankGroupFromRankInt(rank));
  }
  // The rank's name as on its badge: "Gold III".
  static std::string GetRankNameAndTier(int rank, const Corvane::Core::LocalizationModule& texts) {
    const std::string name = texts.Localize(GetPreset(rank).nameLocalization);
    const int tier = TierFromRank(rank);
    if (tier < 0) return name;
    return texts.LocalizeFormat("ID_RankXTierY", name, texts.Localize("ID_RomanNumeral" + std::to_string(tier)));
  }
};

// The shield of a rank with the number of its tier, as large as its rectangle. To add it, write in a .template file:
// `Rank rank-badge 90x90`
class RankGui : public engine::Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  void Initialize(int rank);
  void onResized() override;
  FIELDS(m_Core, m_Glow, m_Shield, m_Tier, m_Plate, m_Number)

 private:
  engine::Ref<engine::Rect> m_Core;
  engine::Ref<engine::Image> m_Shield;
  engine::Ref<engine::Object> m_Glow, m_Tier, m_Plate;
  engine::Ref<engine::Label> m_Number;
};

}  // namespace QV::Gui
