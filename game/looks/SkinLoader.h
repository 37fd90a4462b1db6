#pragma once
// Makes the meshes of looks before they are shown: heroes' skins and drop pods. It makes one mesh in each frame, and
// frees meshes that nobody uses any more. Looks that are newer than the program are downloaded when somebody first
// wants to see them; until then heroes wear their usual skin.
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
  struct AllSkinsLoadComplete {};  // all looks that LoadSkins was asked for are ready

  NEEDS(m_LegendManager, m_Customizations, m_AssetsLoader, m_Party, m_GameFlow)
  engine::Task<> InitAsync() override;

  using Names = std::vector<std::string>;  // of meshes
  void LoadSkins(const Names& skins);
  void KeepOnlySkins(const Names& skins, bool loadMissing);
  // Keeps the skins and pods of the player's heroes, and the skins of his party; for a new player, those of the heroes
  // from which he chooses.
  void KeepOnlyUsedSkins(bool loadNew);
  // As KeepOnlyUsedSkins, and also keeps all skins of this hero.
  void KeepOnlyUsedAndHeroSkins(const Meta::PlayerLegend& hero);

  bool isLoading() const { return m_InProgress; }
  bool IsSkinLoaded(std::string_view skinName) const;
  // Whether the program has this mesh. If not, it must be downloaded first.
  bool hasLook(const std::string& mesh) const { return m_LegendManager->hasLook(mesh); }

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
  std::map<std::string, Look, std::less<>> m_Skins;  // by name; a look without meshes has yet to be loaded
  std::map<std::string, double> m_NextAttempt;       // by the name of a look to download: when that may be tried again
  bool m_InProgress = false, m_InformAllLoaded = false;
};

}  // namespace QV
