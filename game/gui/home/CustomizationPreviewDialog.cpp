#include "framework/gui/WindowKit.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/models/LookImage.h"
#include "game/gui/widgets/RewardLook.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Server::RewardType;

// Shows what a skin, a trail, a pod or a weapon looks like, whether the player has it or not.
class CustomizationPreviewDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::OpenPreview& wanted) {
    m_Shown = wanted.reward;
    ShowDialog();
  }

  void Initialize() override {
    const auto look = RewardLook::of(m_Shown, *m_LegendsManager);
    if (!look) return;
    m_Title->setText(look->title);
    m_Name->setText(look->name);
    m_Kind->setText(look->kind);
    m_Kind->setColor(mix(look->color, Color(), 0.35f));
    m_Glow->setShadowColor(look->color.withAlpha(0.7f));
    m_Thing->setRingColor(look->color);
    m_Hero->object().setActive(look->hero.has_value());
    m_Thing->object().setActive(!look->hero);
    constexpr float SIDE = 90;  // degrees: weapons are seen from the side
    if (look->hero) m_Hero->show(*look->hero);
    else if (m_Shown.type == RewardType::Trail)
      m_Thing->showTrail(m_Shown.param, m_LegendsManager->selected->skinName());
    else m_Thing->showThing(look->mesh, m_Shown.type == RewardType::HeroWeapon ? SIDE : 0, look->isPair);
  }
  void ConnectEvents() override { refreshOn<Meta::LegendsManager>(); }
  FIELDS(m_Title, m_Name, m_Kind, m_Glow, m_Hero, m_Thing)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Server::RewardDataRaw m_Shown{.type = RewardType::HeroSkin, .param = "Sarah"};
  Ref<Label> m_Title, m_Name, m_Kind;
  Ref<Image> m_Glow;
  Ref<HeroImage> m_Hero;
  Ref<LookImage> m_Thing;
};
COMPONENT(CustomizationPreviewDialog)
OPENED_BY(CustomizationPreviewDialog, Events::OpenPreview)

}  // namespace QV::Gui
