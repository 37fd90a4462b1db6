#pragma once
// Has the looks ready that are about to be shown: skins of heroes, and what they come down in. One is made in each
// picture, before somebody waits for it; those that nobody uses any more are let go. Looks that are newer than the
// program are fetched when somebody first wants to see them; until then heroes are seen in their own clothes.
//
//   m_SkinLoader->LoadSkins({"Zoe.1", "DropPad_Blue"});

#include <set>

#include "framework/modules/AssetsLoader.h"
#include "framework/modules/Scene.h"
#include "game/flow/events/IParty.h"
#include "game/heroes/LegendsManager.h"

namespace engine {
class Mesh;
}

namespace QV {
class IGameFlow;

namespace Meta {
class CustomizationsManager;
}

class SkinLoader : public Corvane::Core::GameManager {
 public:
  struct OneSkinLoaded {
    std::string skinName;
  };
  struct AllSkinsLoadComplete {};  // after LoadSkins

  NEEDS(m_LegendManager, m_Customizations, m_AssetsLoader, m_Party, m_GameFlow)
  engine::Task<> InitAsync() override;

  using Names = std::vector<std::string>;  // of meshes
  void LoadSkins(const Names& skins);
  void KeepOnlySkins(const Names& skins, bool loadMissing);
  // Those that the player's heroes and his party wear, and their pods. A new player sees the heroes to choose from.
  void KeepOnlyUsedSkins(bool loadNew);
  void KeepOnlyUsedAndHeroSkins(const Meta::PlayerLegend& hero);  // and all of this one

  bool isLoading() const { return m_InProgress; }
  bool IsSkinLoaded(std::string_view skinName) const;
  bool hasLook(const std::string& mesh) const { return m_LegendManager->hasLook(mesh); }  // else it is fetched

 private:
  struct Look {
    std::shared_ptr<engine::Mesh> near, far;  // for menus, and for a match
  };
  Names usedSkins() const;
  std::string podOf(const Meta::PlayerLegend& hero) const;
  engine::Task<> LoadAllRequested();
  engine::Task<> fetch(std::string look);

  engine::Ref<Meta::LegendsManager> m_LegendManager;
  engine::Ref<Meta::CustomizationsManager> m_Customizations;
  engine::Ref<Corvane::Core::AssetsLoader> m_AssetsLoader;
  engine::OptionalRef<IParty> m_Party;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  std::map<std::string, Look, std::less<>> m_Skins;  // without a mesh: still to be made
  std::map<std::string, double> m_NextAttempt;       // by later looks: when they may be fetched
  bool m_InProgress = false, m_InformAllLoaded = false;
};

}  // namespace QV
