#include "engine/world/MeshImage.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/frenzy/FrenzyManager.h"

namespace QV::Gui::Frenzy {

class FrenzyHeroGui : public GUIElement {
 public:
  void show(const Meta::PlayerLegend* hero) {
    m_Figure->setMesh(hero->skinName());
    m_HeroName->setText(hero->name());
  }
  void keepReadable(float scale) { m_HeroName->setSize(std::max(38.f, 28 / scale)); }
  FIELDS(m_Figure, m_HeroName)

 private:
  Ref<MeshImage> m_Figure;
  Ref<Label> m_HeroName;
};
COMPONENT(FrenzyHeroGui)

// Tells whose upgrades cost less for some time, and by how much.
class FrenzyDialog : public GUIDialog {
 public:
  NEEDS(m_FrenzyManager, m_LegendsManager)
  void ShowFor(const Events::OpenFrenzy& wanted) {
    const Meta::FrenzyUpgrade* frenzy = m_FrenzyManager->GetFrenzy(wanted.key);
    if (!frenzy) return;
    m_Key = wanted.key;
    ShowDialog();
    m_FrenzyManager->SetFrenzyShown(*frenzy);
  }
  void Initialize() override {
    const Meta::FrenzyUpgrade* frenzy = m_FrenzyManager->GetFrenzy(m_Key);
    if (!frenzy) frenzy = m_FrenzyManager->GetBestUpgradeFrenzy(nullptr);
    m_Content->setActive(frenzy);
    if (!frenzy) return;
    m_Title->setText(frenzy->GetTitle(*m_Localization));
    m_Discount->setText("−" + NumberFormatting::FormatPercent(frenzy->discount));
    m_Description->setText(frenzy->GetDescription(*m_Localization));
    m_Timer->Initialize([this, end = *frenzy] { return m_FrenzyManager->secondsToEnd(end); });
    showHeroes(*frenzy);
  }
  FIELDS(m_Title, m_Content, m_Discount, m_Description, m_Timer, m_Heroes)

 private:
  // The heroes whose upgrades cost less, side by side, as large as they fit.
  void showHeroes(const Meta::FrenzyUpgrade& frenzy) {
    constexpr float IN_FULL_SIZE = 4, LEAST = 0.4f;
    const bool isForAll = frenzy.GetSubType() == Meta::FrenzyUpgrade::SubType::Any;
    std::vector<const Meta::PlayerLegend*> heroes;
    for (const Meta::PlayerLegend* hero : m_LegendsManager->sortedForGui())
      if (frenzy.IsValid(*hero)) heroes.push_back(hero);
    if (isForAll) heroes.resize(std::min(heroes.size(), size_t(IN_FULL_SIZE)));  // a few stand for all heroes
    m_Heroes->show<FrenzyHeroGui>(heroes);
    const float scale = std::clamp(IN_FULL_SIZE / float(heroes.size()), LEAST, 1.0f);
    m_Heroes->object().setLocalScale(Vector3::one() * scale);
    for (auto* hero : m_Heroes->object().all<FrenzyHeroGui>()) hero->keepReadable(scale);
  }

  Ref<Meta::FrenzyManager> m_FrenzyManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  std::string m_Key;
  Ref<Label> m_Title, m_Discount, m_Description;
  Ref<Object> m_Content;
  Ref<TimeUpdater> m_Timer;
  Ref<Tiles> m_Heroes;
};
COMPONENT(FrenzyDialog)
OPENED_BY(FrenzyDialog, Events::OpenFrenzy)

}  // namespace QV::Gui::Frenzy
