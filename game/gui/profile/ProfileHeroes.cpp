#include "game/gui/profile/ProfileHeroes.h"

#include "game/gui/models/RaritiesGui.h"

namespace QV::Gui {

COMPONENT(ProfileHeroRecordGui)
OPERATION(ProfileHeroRecordGui, press)
COMPONENT(ProfileHeroesGui)

void ProfileHeroRecordGui::show(const ProfileHero& hero, bool season, std::function<void()> pressed) {
  m_Pressed = std::move(pressed);
  get<Image>()->setColor(RaritiesGui::GetUiColor(int(hero.hero->rarity())));
  m_Bust->show(hero.skinName());
  m_Name->setText(hero.hero->name());
  m_Level->setText(NumberFormatting::Format(hero.data.heroLevel));
  m_Trophies->setText(NumberFormatting::Format(hero.trophies(season)));
}

void ProfileHeroesGui::show(const Meta::PlayerProfileData& profile, bool season) {
  m_Season = season;
  m_Heroes.clear();
  for (const auto& [id, data] : profile.heroes)
    if (const auto* hero = m_LegendsManager->GetPlayerLegend(id); hero && data.heroLevel > 0)
      m_Heroes.push_back({hero, data});
  std::ranges::stable_sort(m_Heroes, std::greater(), [season](const auto& hero) { return hero.trophies(season); });
  m_List->show(count(), [this](int i, Object& row) { fill(i, row); });
}

void ProfileHeroesGui::fill(int index, Object& row) {
  const ProfileHero& hero = m_Heroes[size_t(index)];
  auto* record = row.get<ProfileHeroRecordGui>();
  record->show(hero, m_Season, [this, index] { chosen(m_Heroes[size_t(index)]); });
  record->UpdateSelected(hero.hero->definitionName() == m_Selected);
  row.get<Group>()->setAlpha(m_Alpha);
}

void ProfileHeroesGui::UpdateHeroSelected(std::string heroId) {
  m_Selected = std::move(heroId);
  m_List->refresh();
}

void ProfileHeroesGui::setAlpha(float alpha) {
  m_Alpha = alpha;
  for (int i = 0; i < count(); i++)
    if (Object* row = m_List->rowAt(i)) row->get<Group>()->setAlpha(alpha);
}

}  // namespace QV::Gui
