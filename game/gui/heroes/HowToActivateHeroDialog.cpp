#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

class HowToActivateHeroDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ShowFor(const Events::OpenHowToActivate& wanted) {
    m_Hero = wanted.hero;
    ShowDialog();
  }
  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Title->setText(Text("ID_ActivateXHero", m_Hero->name()));
    m_Rarity->setText(Text("ID_XHero", m_Hero->rarityName()));
    m_Rarity->get<Image>()->setColor(RaritiesGui::GetUiColor(int(m_Hero->rarity())));
    m_Face->setMesh(m_Hero->skinName());
    m_Text->setText(
        Text("ID_ToActivateXHeroCollectYCards",
             Graphic::ColorPreset::ColorText(m_Hero->name(), RaritiesGui::GetUiColor(int(m_Hero->rarity()))),
             std::max(m_Hero->GetCardsToLevelUp() - m_Hero->heroCards(), 0)));
    m_Cards->setAmount(m_Hero->heroCardsProgress());
    m_Counted->setText(m_Hero->cardsProgressText());
  }
  FIELDS(m_Title, m_Rarity, m_Face, m_Text, m_Cards, m_Counted)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Title, m_Rarity, m_Text, m_Counted;
  Ref<Bar> m_Cards;
};
COMPONENT(HowToActivateHeroDialog)
OPENED_BY(HowToActivateHeroDialog, Events::OpenHowToActivate)

}  // namespace QV::Gui
