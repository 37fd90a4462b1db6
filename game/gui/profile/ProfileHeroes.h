#pragma once
#include "game/gui/widgets/HeroBustGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/PlayerProfile.h"

namespace QV::Gui {

// How far a player has come with one of his heroes, and what that hero wears.
struct ProfileHero {
  // For his name, rarity and looks alone: his level and gear here are those of the player who reads the profile.
  const Meta::PlayerLegend* hero;
  Meta::PlayerProfileHeroData data;

  std::string skinName() const { return hero->GetSkinNameForVariant(data.skin); }
  int trophies(bool season) const { return season ? data.trophiesSeason : data.trophiesAllTime; }
};

class ProfileHeroRecordGui : public GUIElement {
 public:
  void show(const ProfileHero& hero, bool season, std::function<void()> pressed);
  void UpdateSelected(bool isSelected) { m_Chosen->setActive(isSelected); }
  void press() { m_Pressed(); }
  FIELDS(m_Bust, m_Name, m_Level, m_Trophies, m_Chosen)

 private:
  std::function<void()> m_Pressed;
  Ref<HeroBustGui> m_Bust;
  Ref<Label> m_Name, m_Level, m_Trophies;
  Ref<Object> m_Chosen;
};

// All of a player's heroes, those with the most trophies first. A press on one chooses him.
class ProfileHeroesGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager)
  void show(const Meta::PlayerProfileData& profile, bool season);
  // Leaves `head` units free above the cards.
  void beginAt(float head) { m_List->setEnds(head, m_List->after()); }
  void UpdateHeroSelected(std::string heroId);  // empty: no hero is chosen
  void setAlpha(float alpha);                   // of the heroes' cards
  int count() const { return int(m_Heroes.size()); }
  std::function<void(const ProfileHero&)> chosen;
  FIELDS(m_List)

 private:
  void fill(int index, Object& row);

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<RowList> m_List;
  std::vector<ProfileHero> m_Heroes;
  std::string m_Selected;
  bool m_Season = true;
  float m_Alpha = 1;
};

}  // namespace QV::Gui
