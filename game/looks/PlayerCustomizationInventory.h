#pragma once
// How others see the player himself: his picture, his title and his flag. Pictures and titles are won, flags are free.

#include <set>

#include "engine/core/Vector.h"
#include "game/flow/player/PlayerManager.h"
#include "lockstep/numbers/RandomSession.h"

namespace QV::Events {
struct PlayerIcoChanged {
  int ico;
};
struct PlayerTitleChanged {
  int title;
};
struct PlayerFlagChanged {
  int flag;
};
}  // namespace QV::Events

namespace QV::Meta {

struct CustomizationInventory {
  int32_t selected = 0;
  std::set<int32_t> owned;
};

class PlayerCustomizationInventory : public GameManager {
 public:
  static constexpr int NULL_TITLE_ID = 0;
  NEEDS(m_PlayerManager, m_ServerModule, m_Tables)
  void Construct();
  engine::Task<> InitAsync() override;

  // ---- The player's own icon, title and flag
  int GetSelectedIco() const;
  int GetDefaultPlayerIcon() const;
  bool SelectIco(int icoId);  // false: he doesn't have it
  bool OwnsIcon(int icoId) const { return m_Icons.has(icoId); }
  std::vector<int> GetAllIcons() const;       // without hidden ones that he doesn't have
  void InitIcons(const std::string& heroId);  // gives a new player the icon of his first hero

  int GetSelectedTitle() const { return m_Titles.selected(); }
  bool SelectTitle(int titleId);
  bool OwnsTitle(int titleId) const { return titleId == NULL_TITLE_ID || m_Titles.has(titleId); }
  // "No title", then the player's own by rarity and alphabet, then the others.
  std::vector<int> GetAllTitles(const LocalizationModule& texts) const;
  bool ownsAllTitles() const;
  std::optional<engine::Color> GetTitleColor(int titleId) const;  // none: the usual colour of titles
  static std::string GetTitleText(int titleId) { return "ID_PlayerTitle" + std::to_string(titleId); }

  int GetSelectedFlag() const { return m_PlayerManager->data.playerFlag(); }
  void SelectFlag(int flag);
  std::vector<int> GetAllFlagIds() const;

  // ---- Icons, titles and flags of bots
  int GetRandomIco(const std::string& heroId, int matchmakingDifficulty, bool isFtue);
  int GetRandomTitle(int matchmakingDifficulty, bool isFtue);
  int GetRandomFlag(std::string_view region);

 private:
  struct Inventory : DataAccessObject<Inventory, CustomizationInventory> {
    bool has(int id) const { return m_RawData.owned.contains(id); }
    int selected() const { return m_RawData.selected; }
    void select(int id) { m_RawData.selected = id; }
    void add(int id) { m_RawData.owned.insert(id); }
  } m_Icons, m_Titles;
  int iconOfHero(const std::string& heroId) const;

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  RandomSession m_Random;
};

}  // namespace QV::Meta
