/*
 * One dialog serves two purposes: on request it tells how many cards a hero still needs, and
 * unasked it announces heroes who were just unlocked. Announced heroes wait in m_Found until
 * tell() takes the first one and shows him. Two triggers lead to tell(): the end of a rewards
 * dialog, and a task that waits until no dialog is open. Initialize then fills the window from
 * m_Hero and m_JustUnlockedVariant, so both are set before the dialog is shown.
 */
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

class HowToActivateHeroDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  // The dialog for a new hero opens before the one with the rewards closes. Otherwise the main screen would flash up in
  // between.
  void Construct() {
    OnEvent<Events::RewardsSeen>()
        .Subscribe(this,
                   [this](auto&) {
                     // One visible dialog means that just the rewards are still open. With more of
                     // them, the waiting task tells later.
                     if (m_GuiModule->visibleDialogs.size() == 1) tell();
                   })
        .addTo(lifeTimeDisposables);
  }
  void ShowFor(const Events::OpenHowToActivate& wanted) {
    m_Hero = wanted.hero;
    m_JustUnlockedVariant = false;
    ShowDialog();
  }
  void ShowFor(const Events::UnlockSkin& found) {
    Meta::PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(found.legendDefinitionName);
    // Skips unlocks that aren't heroes, unknown names, and heroes who are already active or ready
    // to be activated.
    if (!found.isLegend || !hero || hero->IsActiveOrReadyToActivate()) return;
    m_Found.push_back(*hero);
    (void)tellWhenAlone();
  }
  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    const Color color = RaritiesGui::GetUiColor(int(m_Hero->rarity()));
    const std::string name = Graphic::ColorPreset::ColorText(m_Hero->name(), color);
    // A hero who needs 10 cards and has 4 lacks 6; with 12 he would lack -2, which is raised to 0.
    const int missing = std::max(m_Hero->GetCardsToLevelUp() - m_Hero->heroCards(), 0);
    m_Title->setText(m_JustUnlockedVariant ? translated("ID_HeroUnlocked")
                                           : translated("ID_ActivateXHero", m_Hero->name()));
    m_Rarity->setText(translated("ID_XHero", m_Hero->rarityName()));
    m_Rarity->get<Image>()->setColor(color);
    m_Glow->setShadowColor(color.withAlpha(0.5f));
    m_Face->setMesh(m_Hero->skinName());
    const char* news =
        m_Hero->canBeActivated() ? "ID_HeroXIsReadyYColored" : "ID_HeroXCardsWillNowDropDescriptionYColored";
    m_Text->setText(m_JustUnlockedVariant ? translated(news, m_Hero->name(), Graphic::ColorPreset::hex(color).substr(1))
                                          : translated("ID_ToActivateXHeroCollectYCards", name, missing));
    m_Ok->setText(translated(m_Hero->canBeActivated() ? "ID_Activate" : "ID_Ok"));
    m_Cards->setAmount(cardsInBar(*m_Hero));
    m_Counted->setText(m_Hero->cardsProgressText());
  }
  void goOn() {  // the hero may have got enough cards while the dialog was open: then he is activated
    HideDialog();
    if (m_Hero->canBeActivated()) m_EventAggregator->Publish(Events::ActivateHero{m_Hero});
  }
  FIELDS(m_Ok, m_Title, m_Rarity, m_Glow, m_Face, m_Text, m_Cards, m_Counted)

 private:
  Task<> tellWhenAlone() {
    constexpr float SOON = 0.3f;  // seconds; by then, the dialog that reveals the hero is open
    co_await unscaledSeconds(SOON);
    co_await until([this] { return m_GuiModule->visibleDialogs.empty() && m_GuiModule->isDialogInIdleState(); });
    tell();
  }
  void tell() {
    // Both triggers may come for the same hero, so the queue can be empty by the second one.
    if (m_Found.empty()) return;
    m_Hero = m_Found.front();
    // One hero leaves the queue per call, in the order in which they were found.
    m_Found.erase(m_Found.begin());
    m_JustUnlockedVariant = true;
    ShowDialog();
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  std::vector<Ref<Meta::PlayerLegend>> m_Found;  // new heroes of whom the player is still to be told
  bool m_JustUnlockedVariant = false;
  Ref<Image> m_Glow;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Ok, m_Title, m_Rarity, m_Text, m_Counted;
  Ref<Bar> m_Cards;
};
COMPONENT(HowToActivateHeroDialog)
OPERATION(HowToActivateHeroDialog, goOn)
OPENED_BY(HowToActivateHeroDialog, Events::OpenHowToActivate)
OPENED_BY(HowToActivateHeroDialog, Events::UnlockSkin)

}  // namespace QV::Gui
