#include "game/gui/events/ToWRulesDialog.h"

#include "engine/world/MeshImage.h"
#include "framework/pictures/RemoteImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/TowRuleLook.h"

namespace QV::Gui {

// A box that shows one way to earn points.
class ToWRuleBoxGui : public GUIElement {
 public:
  void show(const Meta::TowRuleLook& look, int points) {
    m_Figure->object().setActive(!look.mesh.empty());
    if (!look.mesh.empty()) m_Figure->setMesh(look.mesh);
    m_Sign->object().setActive(!look.sprite.empty());
    if (!look.sprite.empty()) m_Sign->setSprite(look.sprite);
    m_Description->setText(look.text);
    m_PointsGain->setText(translated("ID_SymbolPlusX", points));
    m_PointsGain->setColor(*paletteColor(look.highlightGain ? "friend" : "white"));
  }
  FIELDS(m_Figure, m_Sign, m_Description, m_PointsGain)

 private:
  Ref<MeshImage> m_Figure;
  Ref<Image> m_Sign;
  Ref<Label> m_Description, m_PointsGain;
};
COMPONENT(ToWRuleBoxGui)

COMPONENT(ToWRulesDialog)

void ToWRulesDialog::ShowFor(const Meta::LadderEvent& event) {
  m_Event = &event;
  ShowDialog();
}

void ToWRulesDialog::Initialize() {
  if (!m_Event) return;
  m_Behind->setPicture(m_Event->backgroundTexture());
  m_Behind->object().setSiblingIndex(0);  // behind the title
  m_Left->Initialize([event = m_Event] { return event->secondsToEnd(); });
  std::vector<std::pair<Meta::TowRuleLook, int>> known;
  for (const Meta::TowRule& rule : m_Event->rules())
    if (auto look = Meta::TowRuleLook::of(rule, *m_LegendsManager, *m_Localization); !look.text.empty())
      known.emplace_back(std::move(look), rule.points);
  m_BoxesGrid->show(int(known.size()), [&](int i, Object& box) {
    const auto& [look, points] = known[size_t(i)];
    box.get<ToWRuleBoxGui>()->show(look, points);
  });
}
void ToWRulesDialog::ConnectEvents() {
  hear<Events::LiveEventsChanged>([this](auto&) {
    if (m_Event && !m_Event->isRunning()) HideDialog();
  });
}

}  // namespace QV::Gui
