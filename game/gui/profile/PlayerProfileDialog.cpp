// A player's profile: who he is, how strong, and with whom he plays. Friends and clans add their parts to it by a line
// each in the template (ProfilePartGui.h).
#include "framework/gui/Uncover.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/profile/ProfileLoadout.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/ProfilePartGui.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/WinStreakGui.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {
using Meta::PlayerProfileData;

class ProfileFigureGui : public GUIElement {
 public:
  void show(int value, const std::string& word) { show(NumberFormatting::Format(value), word); }
  void show(const std::string& value, const std::string& word) {
    m_Value->setText(value);
    m_Word->setText(word);
  }
  FIELDS(m_Value, m_Word)

 private:
  Ref<Label> m_Value, m_Word;
};
COMPONENT(ProfileFigureGui)

// A player's statistics, of this season or since he began to play.
class ProfileFiguresGui : public GUIElement {
 public:
  void show(const PlayerProfileData& profile, bool season) {
    const Meta::PlayerProfileBattles battles = profile.GetBattles(season);
    const Meta::InBattleUsage& usage = season ? profile.battleDataSeason : profile.battleDataAllTime;
    const int rank = std::clamp(season ? profile.rankSeason : profile.rankAllTime, 0, RanksGui::MAX_RANK);
    m_Rank->Initialize(rank);
    m_League->show(RanksGui::GetRankNameAndTier(rank, *m_Localization),
                   translated(season ? "ID_League" : "ID_BestLeague"));
    m_Trophies->show(profile.GetTrophies(season), translated(season ? "ID_Trophies" : "ID_MostTrophies"));
    m_Wins->show(battles.won, translated("ID_OfXBattles", NumberFormatting::Format(battles.played)));
    m_Time->show(timePlayed(season ? profile.gameTime.battleTimeSeason : profile.gameTime.battleTimeAll),
                 translated("ID_TimePlayed"));
    m_Players->show(usage.heroKill, translated("ID_PlayersBeaten"));
    m_Bots->show(usage.npcKill, translated("ID_BotsBeaten"));
    m_Gadgets->show(usage.gadget, translated("ID_GadgetsUsed"));
    m_Dashes->show(usage.dash, translated("ID_DashesUsed"));
    m_Abilities->show(usage.ability, translated("ID_AbilitiesUsed"));
  }
  FIELDS(m_Rank, m_League, m_Trophies, m_Wins, m_Time, m_Players, m_Bots, m_Gadgets, m_Dashes, m_Abilities)

 private:
  std::string timePlayed(int64_t seconds) const {
    if (seconds <= 0) return "0";
    return NumberFormatting::FormatTime(int(std::max<int64_t>(seconds, TimeTools::minute)), *m_Localization);
  }
  Ref<RankGui> m_Rank;
  Ref<ProfileFigureGui> m_League, m_Trophies, m_Wins, m_Time;
  Ref<ProfileFigureGui> m_Players, m_Bots, m_Gadgets, m_Dashes, m_Abilities;
};
COMPONENT(ProfileFiguresGui)

// The hero whom the player plays most, with that hero's weapon, and the mode that he plays most.
class ProfileFavouritesGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_ModeSlotsManager)
  // Returns how the hero looks; nothing, if the player has none or the tables don't know him.
  std::optional<HeroLook> show(const PlayerProfileData& profile, bool season) {
    const std::string id = profile.GetFavouriteHero(season);
    const Meta::PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(id);
    object().setActive(hero);
    if (!hero) return std::nullopt;
    const Meta::PlayerProfileHeroData& data = profile.heroes.at(id);
    const std::string weaponId = season ? data.selectedWeapon : data.GetFavouriteWeapon();
    const WeaponConcreteTier* known = m_LegendsManager->weapons().GetWeaponTierByName(weaponId);
    const WeaponConcreteTier& weapon = known ? *known : hero->startWeapon();
    m_Most->setText(hero->name() + " · " + modeName(profile.GetBattles(season).favouriteMode));
    m_Level->setText(translated("ID_LevelX", data.heroLevel));
    m_Weapon->setText(translated(season ? "ID_EquippedWeapon" : "ID_FavouriteWeapon") + ": <color=friend>" +
                      translated("ID_Weapon_" + weapon.skinName) + "</color>");
    HeroLook look = HeroLook::of(*hero, weapon);
    look.skin = hero->GetSkinNameForVariant(data.skin);
    return look;
  }
  FIELDS(m_Most, m_Level, m_Weapon)

 private:
  // Variants of a mode are counted as one: "Plunder / Raid".
  std::string modeName(const std::string& analyticsName) const {
    std::string names;
    for (const auto& mode : m_ModeSlotsManager->gameModes())
      if (mode->analyticName() == analyticsName)
        names += (names.empty() ? "" : " / ") + translated(mode->config.NameLoc);
    return names.empty() ? " --- " : names;
  }
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Label> m_Most, m_Level, m_Weapon;
};
COMPONENT(ProfileFavouritesGui)

class PlayerProfileDialog : public GUIDialog {
 public:
  static constexpr float LOADED_FADE_TIME = 0.3f;  // seconds
  NEEDS(m_Profiles, m_PlayerManager, m_LegendsManager)
  void Construct() {
    m_Profiles->Loaded.add(this, [this](const std::string& id) { heardOf(id, false); });
    m_Profiles->Failed.add(this, [this](const std::string& id) { heardOf(id, true); });
  }

  // Also works while the dialog shows another player's profile.
  void ShowFor(const Events::OpenProfile& wanted) {
    forget();
    m_PlayerId = wanted.playerId;
    if (!isOwn()) (void)m_Profiles->GetPlayerProfile(m_PlayerId);
    if (!uncover(*m_GuiModule, *this)) return ShowDialog();
    Initialize();
    m_View->setPosition({0, 1});
  }

  void FirstInitialize() override {
    for (const Component* part : {static_cast<Component*>(m_Head.get()), static_cast<Component*>(m_UserId.get())})
      part->object().setActive(true);  // RowList has hidden this part: it takes all its children for examples of rows
    m_View->changed.add(this, [this] { follow(); });
    m_Heroes->chosen = [this](const ProfileHero& hero) {
      m_Loadout->show(hero);
      m_Heroes->UpdateHeroSelected(hero.hero->definitionName());
    };
  }
  void Initialize() override {
    const std::string id = isOwn() ? data().playerId() : m_PlayerId;
    if (m_Profiles->IsCached(id)) m_Data.emplace(*m_Profiles->GetPlayerProfile(id));
    m_View->object().setActive(m_Data.has_value());
    m_Hint->object().setActive(!m_Data);
    m_Hint->setText(translated(m_HasFailed ? "ID_ProfileNotLoaded" : "ID_Loading"));
    m_Own->setActive(isOwn());
    m_Others->setActive(!isOwn() && m_Data);
    m_New->setActive(data().showRedBadgeForChangeName());
    if (m_Data) InitContent();
  }
  void ConnectEvents() override {
    refreshOn<Events::PlayerIcoChanged, Events::PlayerTitleChanged, Events::PlayerFlagChanged,
              Events::TutorialCompletedEvent, ClanStateChanged, Events::ClanUpdated, Meta::LegendsManager>();
    hear(data().NameChanged, [this](auto&) { Initialize(); });
    hear(data(), [this](auto&) {
      if (isOwn()) Initialize();
    });
  }
  void DisconnectEvents() override { forget(); }
  void OnBack() override { m_Loadout->isShown() ? HideLoadout() : HideDialog(); }

  void LoadTab(bool season) {
    if (season == m_Season) return;
    m_Season = season;
    showTabs();
    (season ? m_SeasonTab : m_AllTimeTab)->slideOnFrom(season ? *m_AllTimeTab : *m_SeasonTab);
    m_Change.kill();
    m_Change = Sequence(this).append(fadeTab(0)).call([this] { fillTab(); }).append(fadeTab(1)).unscaled();
  }
  void HideLoadout() {
    m_Loadout->hide();
    m_Heroes->UpdateHeroSelected("");
  }
  void edit() { m_EventAggregator->Publish(Events::OpenProfileEditor{}); }
  void editIcon() { m_EventAggregator->Publish(Events::OpenProfileEditor{Events::ProfileEditorTab::Icons}); }
  void showLevels() {
    m_GuiModule->HideAllDialogs();
    m_EventAggregator->Publish(Events::OpenPlayerLevels{});
  }
  void report() {
    const std::string name = Clan::ClansGui::plainName(m_Data->playerName);
    m_EventAggregator->Publish(m_PlayerManager->GetReportPlayerGenericData(name, m_Data->playerId, "profile"));
  }
  FIELDS(m_View, m_Hint, m_Head, m_Light, m_Portrait, m_Flag, m_PlayerLevel, m_Crown, m_Streak, m_PlayerName,
         m_PlayerTitle, m_Favourites, m_Hero, m_SeasonTab, m_AllTimeTab, m_Figures, m_HeroesTitle, m_Heroes, m_UserId,
         m_Own, m_New, m_Others, m_Loadout)

 private:
  Meta::PlayerData& data() const { return m_PlayerManager->data; }
  bool isOwn() const { return m_PlayerId.empty() || m_PlayerId == data().playerId(); }
  void forget() {
    m_PlayerId.clear();
    m_Data.reset();
    m_HasFailed = false;
    m_Season = true;
    m_Change.kill();
    setTabAlpha(1);
    HideLoadout();
  }
  void heardOf(const std::string& playerId, bool hasFailed) {
    if (playerId != m_PlayerId) return;
    m_HasFailed = hasFailed;
    if (!isActive()) return;
    const bool isNew = !m_Data;
    Initialize();
    if (!isNew || !m_Data) return;
    m_View->get<Group>()->setAlpha(0);
    fadeTo(*m_View->get<Group>(), 1, LOADED_FADE_TIME).unscaled();
  }

  void InitContent() {
    m_Portrait->Initialize(m_Data->ico);
    m_Portrait->get<Button>()->setInteractable(isOwn());
    m_Flag->Initialize(m_Data->flag);
    m_PlayerLevel->setText(NumberFormatting::Format(m_Data->playerLevel));
    m_Crown->setActive(m_PlayerManager->serverTime.currentTimeStamp() < double(m_Data->vipExpire));
    m_PlayerName->setText(m_Data->playerName);
    m_PlayerTitle->Initialize(m_Data->title);
    m_UserId->setText("USER ID: " + m_Data->playerId);
    for (auto* part : object().all<ProfilePartGui>()) part->show(*m_Data);
    showTabs();
    fillTab();
    m_HeroesTitle->setText(translated("ID_HeroesXOfY", m_Heroes->count(), m_LegendsManager->availableLegends.size()));
    m_Head->rebuild();
    m_Heroes->beginAt(m_Head->object().rect()->size().y);
    follow();
  }
  void showTabs() {
    m_SeasonTab->SetState(m_Season);
    m_AllTimeTab->SetState(!m_Season);
    m_SeasonTab->get<Button>()->setInteractable(!m_Season);
    m_AllTimeTab->get<Button>()->setInteractable(m_Season);
  }
  void fillTab() {
    m_Figures->show(*m_Data, m_Season);
    m_Heroes->show(*m_Data, m_Season);
    m_Streak->Initialize(m_Data->GetWinstrek(m_Season));
    const std::optional<HeroLook> favourite = m_Favourites->show(*m_Data, m_Season);
    m_Hero->object().setActive(favourite.has_value());
    if (!favourite) return;
    m_Hero->show(*favourite);
    m_Light->setColor(favourite->color.withAlpha(m_Light->alpha()));
  }
  Tween fadeTab(float alpha) {
    constexpr float SECONDS = 0.15f;
    return tweenValue(
        this, [this] { return m_Figures->get<Group>()->alpha(); }, [this](float part) { setTabAlpha(part); }, alpha,
        SECONDS);
  }
  void setTabAlpha(float alpha) {
    m_Figures->get<Group>()->setAlpha(alpha);
    m_Favourites->get<Group>()->setAlpha(alpha);
    m_Heroes->setAlpha(alpha);
  }
  // The hero's head stands out of the window, until he is scrolled away.
  void follow() {
    constexpr float HIGHEST = 130;
    const float scrolled = m_View->content().anchoredPosition().y;
    auto& mask = *m_View->get<Mask>();
    Mask::Inset inset = mask.inset();
    inset.top = -std::clamp(HIGHEST - scrolled, 0.f, HIGHEST);
    mask.setInset(inset);
  }

  Ref<Meta::PlayerProfileCache> m_Profiles;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  std::string m_PlayerId;  // empty: the profile is the player's own
  std::optional<PlayerProfileData> m_Data;
  bool m_HasFailed = false, m_Season = true;
  Tween m_Change;

  Ref<ScrollView> m_View;
  Ref<Label> m_Hint, m_PlayerLevel, m_PlayerName, m_HeroesTitle, m_UserId;
  Ref<engine::Column> m_Head;
  Ref<Image> m_Light;
  Ref<PlayerIconGui> m_Portrait;
  Ref<FlagGui> m_Flag;
  Ref<PlayerTitleGui> m_PlayerTitle;
  Ref<WinStreakGui> m_Streak;
  Ref<ProfileFavouritesGui> m_Favourites;
  Ref<HeroImage> m_Hero;
  Ref<GUITabButton> m_SeasonTab, m_AllTimeTab;
  Ref<ProfileFiguresGui> m_Figures;
  Ref<ProfileHeroesGui> m_Heroes;
  Ref<Object> m_Crown, m_Own, m_New, m_Others;
  Ref<ProfileLoadoutGui> m_Loadout;
};
COMPONENT(PlayerProfileDialog)
OPERATION(PlayerProfileDialog, LoadTab)
OPERATION(PlayerProfileDialog, HideLoadout)
OPERATION(PlayerProfileDialog, edit)
OPERATION(PlayerProfileDialog, editIcon)
OPERATION(PlayerProfileDialog, showLevels)
OPERATION(PlayerProfileDialog, report)
OPENED_BY(PlayerProfileDialog, Events::OpenProfile)

}  // namespace QV::Gui
