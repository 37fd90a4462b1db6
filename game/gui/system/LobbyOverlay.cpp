// Players gather: a frame for each team, and in it a place for each player, which lights up when somebody takes it.

#include "engine/interface/Image.h"
#include "engine/world/MeshImage.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/pictures/RemoteImage.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/BattleEffectGui.h"
#include "game/gui/widgets/ModeLook.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/Globals.h"

namespace QV::Gui {
using Networking::LobbyPlayerData;

class LobbySeatGui : public Component {
 public:
  // Of several players who come at once, only one appears per rendered frame: painting a face takes a while.
  void show(const LobbyPlayerData* player, int& newcomers) {
    if (player) {
      m_Face->setMesh(player->playerSkinIco);
      m_Name->setText(player->playerName);
      m_Level->setText(NumberFormatting::Format(player->heroLevel));
      // Members of the player's own party have its colours, and its leader has a crown.
      const bool isInParty = player->isMyTeam && player->inTeamIndex != 255;
      m_Ground->setColor(isInParty ? Graphic::ColorPreset::get().GetInPartyColor(player->inPartyIndex)
                                   : *paletteColor(player->isMyTeam ? "friend" : "raised"));
      m_LeaderIcon->setActive(isInParty && player->inTeamIndex == 0);
    }
    const bool isThere = m_Taken->object().isSwitchedOn();
    m_Coming.stop();
    if (player && !isThere && isActive()) m_Coming = start(appear(newcomers++));
    else m_Taken->object().setActive(player);
  }
  void onDisabled() override {
    if (m_Taken) m_Taken->object().setActive(false);  // the places are empty when the lobby closes
  }
  FIELDS(m_Taken, m_Ground, m_Face, m_Name, m_Level, m_LeaderIcon, m_Flash)

 private:
  Routine appear(int after) {
    for (; after > 0; after--) co_await nextFrame();
    m_Taken->object().setActive(true);
    m_Taken->object().setLocalScale(Vector3::one() * 0.7f);
    scaleTo(m_Taken->object(), 1, 0.3f).ease(Ease::OutBack).unscaled();
    m_Flash->setAlpha(0.9f);
    fadeTo(*m_Flash, 0, 0.45f).unscaled();
  }

  Ref<Group> m_Taken;
  Ref<Image> m_Ground, m_Flash;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Name, m_Level;
  Ref<Object> m_LeaderIcon;
  Running m_Coming;
};
COMPONENT(LobbySeatGui)

class TeamLobbyGuiRecord : public Component {
 public:
  static constexpr float GAP = 10;
  using Team = std::vector<const LobbyPlayerData*>;
  void show(const Team& team, int seats, Vector2 seat, int& newcomers) {
    const bool isMine = !team.empty() && team[0]->isMyTeam;
    get<Image>()->setColor(paletteColor(isMine ? "friend" : "white")->withAlpha(seats == 1 ? 0 : isMine ? 0.3f : 0.1f));
    m_Seats->show(seats, [&](int i, Object& tile) {
      tile.rect()->setSize(seat);
      tile.get<LobbySeatGui>()->show(size_t(i) < team.size() ? team[size_t(i)] : nullptr, newcomers);
    });
  }
  void SetAlpha(float alpha, float seconds) { fadeTo(*get<Group>(), alpha, seconds).unscaled(); }
  FIELDS(m_Seats)

 private:
  Ref<Tiles> m_Seats;
};
COMPONENT(TeamLobbyGuiRecord)

class LobbyOverlay : public GUIOverlay {
 public:
  NEEDS(m_RealtimeConnection, m_GameFlow, m_SoundsManager, m_PlayerManager)
  void Construct() {
    m_RealtimeConnection->PlayersChanged.add(this, [this] {
      if (isActive() && !isOnTheWay()) OnConnectedPlayersChanged();
    });
  }
  void ShowFor(const Networking::RealtimeRoomEntered&) {  // comes twice: for the team's own room, and for the match's
    isOverlayShown() ? showEffects() : ShowOverlay();
  }
  void Initialize() override {
    m_StartedMode = m_GameFlow->StartedGameMode();
    m_Connected = 0;
    m_WasForming = false;
    m_Counting.kill();
    if (m_StartedMode) showMode(*m_StartedMode);
    showEffects();
    SetAlpha(1, 0);
    OnConnectedPlayersChanged();
  }
  void ConnectEvents() override {
    // This event also comes when nobody is missing. The text then stays as it is.
    hear<Networking::TeamBattleConnectionProgress>([this](auto& progress) {
      if (!progress.missing.empty()) m_Count->setText(translated("ID_WaitingForX", progress.missing));
    });
  }
  FIELDS(m_Sky, m_Ground, m_Picture, m_Mode, m_Map, m_Count, m_Teams, m_Effects, m_Effect1, m_Effect2, m_ConnectedSound,
         m_BattleEffectsSpinSound)

 private:
  // Whether the player is just moving with his team into the match's room. There he has no team until the room's master
  // has noticed him.
  bool isOnTheWay() const {
    const auto& players = m_RealtimeConnection->GetConnectedPlayerList();
    const auto own = std::ranges::find(players, true, &LobbyPlayerData::isMe);
    return players.empty() || (own != players.end() && own->teamId == NO_TEAM);
  }
  int playersInTeam() const { return m_StartedMode ? std::max(1, m_StartedMode->config.TeamSize) : 1; }

  void showMode(const GameModeSetting& mode) {
    const auto& map = DataPresets::preset<DataPresets::MapInfo>(mode.pickedMapName);
    m_Sky->setColor(colorOf(mode).withAlpha(m_Sky->alpha()));
    m_Ground->setPicture(map.iconTextureId);
    m_Picture->setPicture("GameModes/" + mode.config.TextureName);
    m_Mode->setText(translated(mode.config.NameLoc));
    m_Map->setText(translated(map.mapLocId));
  }

  // Drums turn until they stop at the effects that change this battle. In a player's first battles the effects are
  // shown at once, and silently.
  void showEffects() {
    constexpr int SKIP_LOTTERY_ANIM_FOR_BATTLES = 1;
    const BattleEffect first = m_RealtimeConnection->battleEffect1(), second = m_RealtimeConnection->battleEffect2();
    m_Effects->setActive(first != BattleEffect::None || second != BattleEffect::None);
    m_Effect1->Initialize(first);
    m_Effect2->Initialize(second);
    if (m_Effects->isSwitchedOn() && m_PlayerManager->data.totalPlayedBattles() > SKIP_LOTTERY_ANIM_FOR_BATTLES)
      m_SoundsManager->PlayMenuSound(m_BattleEffectsSpinSound, true, SoundLayers::GUI_INFO_LAYER);
  }

  bool isTeamForming() const {
    const auto* battle = dynamic_cast<const Networking::RealtimeTeamBattle*>(m_RealtimeConnection->battleObserver());
    if (battle && !battle->isSearchingForTeam()) return false;  // the team is whole, though some are still on their way
    const auto& players = m_RealtimeConnection->GetConnectedPlayerList();
    return playersInTeam() > 1 && int(players.size()) < playersInTeam() &&
           std::ranges::all_of(players, &LobbyPlayerData::isMyTeam);
  }

  // First the player's own team gets together. When it is whole, it is shown for a moment before other players are
  // counted.
  void OnConnectedPlayersChanged() {
    constexpr float MOMENT = 0.6f;
    if (isTeamForming()) {
      m_Counting.kill();
      m_Count->setText(translated("ID_CreatingRandomTeam"));
      showTeams();
      if (!std::exchange(m_WasForming, true)) SetAlpha(0.25f, 0);
    } else if (!m_WasForming) {
      count();
    } else if (!m_Counting.isActive()) {
      showTeams();
      SetAlpha(1, 0.5f);
      m_Counting = delayedCall(this, MOMENT, [this] {
                     m_WasForming = false;
                     if (!isOnTheWay()) count();
                   }).unscaled();
    }
  }
  void count() {
    const int connected = int(m_RealtimeConnection->GetConnectedPlayerList().size());
    if (connected > 1 && m_Connected < connected)
      m_SoundsManager->PlayMenuSound(m_ConnectedSound, false, SoundLayers::GUI_INFO_LAYER);
    m_Connected = connected;
    const int all = m_RealtimeConnection->GetMaxPlayers();
    const auto* battle = dynamic_cast<const Networking::RealtimeTeamBattle*>(m_RealtimeConnection->battleObserver());
    // Party members who are still on their way count as connected, too. Once all places are taken, the text names them.
    const std::string missing = battle && connected == all ? battle->missingInMatch() : "";
    m_Count->setText(missing.empty() ? translated("ID_XYConnected", connected, all)
                                     : translated("ID_WaitingForX", missing));
    showTeams();
  }

  // Teams in the order in which they came, the player's own first.
  std::vector<TeamLobbyGuiRecord::Team> teams() const {
    std::vector<TeamLobbyGuiRecord::Team> teams;
    for (const LobbyPlayerData& player : m_RealtimeConnection->GetConnectedPlayerList()) {
      auto its = std::ranges::find_if(teams, [&](const auto& team) { return team[0]->teamId == player.teamId; });
      if (its == teams.end()) teams.push_back({&player});
      else its->push_back(&player);
    }
    std::ranges::stable_partition(teams, [](const auto& team) { return team[0]->isMyTeam; });
    for (auto& team : teams)
      std::ranges::sort(
          team, {}, [](auto* player) { return std::tuple(player->inPartyIndex, !player->isMe, player->inTeamIndex); });
    return teams;
  }
  // Two teams face each other; more stand side by side, in rows of the same length.
  void showTeams() {
    constexpr float WIDTH = 1000, GAP = 16, TALL = 1.14f;
    const auto teams = this->teams();
    const int seats = playersInTeam(), count = m_RealtimeConnection->GetMaxPlayers() / seats;
    const int fitting = count == 2 ? 1 : std::max(1, 4 / seats), rows = (count + fitting - 1) / fitting;
    const int columns = rows > 0 ? (count + rows - 1) / rows : 1;
    const float inner = TeamLobbyGuiRecord::GAP, frame = (WIDTH - GAP * float(fitting - 1)) / float(fitting);
    const float seat = std::min(238.f, (frame - inner * float(seats + (seats > 1))) / float(seats));
    const Vector2 size{seats == 1 ? seat : seat * float(seats) + inner * float(seats + 1),
                       seat * TALL + (seats > 1 ? 2 * inner : 0)};
    m_Teams->object().rect()->setSize({WIDTH, float(rows) * (size.y + GAP) - GAP});
    int newcomers = 0;
    m_Teams->show(count, [&](int i, Object& tile) {
      const int column = i % columns, row = i / columns, inRow = std::min(columns, count - row * columns);
      tile.rect()->setSize(size);
      tile.rect()->setAnchoredPosition(
          {(float(column) - float(inRow - 1) / 2) * (size.x + GAP), -float(row) * (size.y + GAP)});
      const auto& team = size_t(i) < teams.size() ? teams[size_t(i)] : TeamLobbyGuiRecord::Team{};
      tile.get<TeamLobbyGuiRecord>()->show(team, seats, {seat, seat * TALL}, newcomers);
    });
  }
  void SetAlpha(float alpha, float seconds) {  // of all but the player's own team
    const auto& frames = m_Teams->object().children();
    for (size_t i = 1; i < frames.size(); i++) frames[i]->get<TeamLobbyGuiRecord>()->SetAlpha(alpha, seconds);
  }

  std::shared_ptr<const GameModeSetting> m_StartedMode;
  Ref<Image> m_Sky;
  Ref<RemoteImage> m_Ground, m_Picture;
  Ref<Label> m_Mode, m_Map, m_Count;
  Ref<Tiles> m_Teams;
  Ref<Object> m_Effects;
  Ref<BattleEffectGui> m_Effect1, m_Effect2;
  Ref<SoundEntryBase> m_ConnectedSound, m_BattleEffectsSpinSound;
  Ref<Networking::RealtimeConnection> m_RealtimeConnection;
  Ref<IGameFlow> m_GameFlow;
  Ref<SoundsManager> m_SoundsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  int m_Connected = 0;
  bool m_WasForming = false;  // the player's team is getting together, or has just done so
  Tween m_Counting;
};
COMPONENT(LobbyOverlay)
OPENED_BY(LobbyOverlay, Networking::RealtimeRoomEntered, IS_SYSTEM)

}  // namespace QV::Gui
