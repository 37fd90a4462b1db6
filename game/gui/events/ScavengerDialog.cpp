#include "engine/world/MeshImage.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/gui/events/EventHeadGui.h"
#include "game/gui/events/TokenShopGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/liveevents/ScavengerHuntManager.h"

namespace QV::Gui {

// The window of the scavenger hunt: the tokens that the player has found, and the shop where he spends them.
class ScavengerDialog : public GUIDialog, public Meta::IEndsAtMidnight {
 public:
  NEEDS(m_ScavengerHuntManager)
  void ShowFor(const Events::OpenScavengerHunt&) { ShowDialog(); }

  void Initialize() override {
    Meta::ScavengerHuntManager& hunt = *m_ScavengerHuntManager;
    const auto& theme = DataPresets::ScavengeHuntTheme::of(hunt.themeId());
    m_Window->setColor(theme.themeColor);
    m_Heap->setMesh(theme.heap);
    m_Sign->setSprite(theme.token);
    m_Head->show(hunt);
    m_Left->Initialize([this] { return m_ScavengerHuntManager->secondsToEnd(); });
    m_Tokens->show(hunt.currency());
    m_Shop->show(hunt);
    if (hunt.ShowRedBadge()) hunt.SetScavengeSeen();
  }
  void ConnectEvents() override {
    refreshOn<Events::LiveEventsChanged, Events::HeroCardsGained>();
    hear<Events::ScavengerExpired>([this](auto&) { HideDialog(); });
  }
  FIELDS(m_Head, m_Window, m_Heap, m_Sign, m_Left, m_Tokens, m_Shop)

 private:
  Ref<Meta::ScavengerHuntManager> m_ScavengerHuntManager;
  Ref<Image> m_Window, m_Sign;
  Ref<MeshImage> m_Heap;
  Ref<EventHeadGui> m_Head;
  Ref<TimeUpdater> m_Left;
  Ref<TokensBoxGui> m_Tokens;
  Ref<TokenShopGui> m_Shop;
};
COMPONENT(ScavengerDialog)
OPENED_BY(ScavengerDialog, Events::OpenScavengerHunt)

}  // namespace QV::Gui
