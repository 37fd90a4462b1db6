// The player's friends in a match: their health, and where they are.
#include "engine/world/MeshImage.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

// One friend's card. It keeps nothing from earlier updates: each show() sets every part again, so
// a card can pass from one friend to another.
class TeamMateInfo : public Component {
 public:
  void show(const Game::MatchView& match, const PlayerHolder& mate, const std::string& name, const std::string& hero,
            const Color& color, const Game::PlayerCamera& camera) {
    // Both are null once the character is gone from the frame. The bars are then empty, and the
    // arrow points to where he died.
    const auto* live = match.frame.get<LiveData>(mate.character);
    const auto* place = match.frame.get<Transform2D>(mate.character);
    // Guards against dividing by zero: 30 of 120 gives 0.25, and a hero without any kevlar gets an
    // empty bar.
    auto part = [](int now, int most) { return most > 0 ? float(now) / float(most) : 0; };
    m_Name->setText(name);
    m_Face->setMesh(hero);
    m_Hp->setAmount(live ? part(live->hp, live->maxHP) : 0);
    m_Kevlar->setAmount(live ? part(live->kevlar, live->maxKevlar) : 0);
    // A hero who is alive but has no health yet is still landing, so he isn't marked as fallen.
    const bool isAlive = mate.state == PlayerState::Live;
    m_Status->setActive(!live || (live->hp == 0 && !isAlive));
    m_Hp->setColor(color);
    m_Arrow->get<Image>()->setColor(color);
    // The ground's second axis is the world's z, so the camera's height plays no part.
    Vector2 way = Vector2{Game::real(place ? place->Position.x : mate.diePosition.x),
                          Game::real(place ? place->Position.y : mate.diePosition.y)} -
                  Vector2{camera.position().x, camera.position().z};
    // A rotated camera sees the field from the opposite side, which turns both axes around.
    if (camera.isRotated()) way = -way;
    // The angle is counted from the right, but the arrow's picture points up: a friend straight
    // ahead gives 90 degrees, and so no turn.
    m_Arrow->setLocalRotation(Quaternion::degrees({0, 0, toDegrees(std::atan2(way.y, way.x)) - 90}));
  }
  FIELDS(m_Name, m_Face, m_Hp, m_Kevlar, m_Status, m_Arrow)

 private:
  Ref<Label> m_Name;
  Ref<MeshImage> m_Face;
  Ref<Image> m_Hp, m_Kevlar;
  Ref<Object> m_Status, m_Arrow;
};
COMPONENT(TeamMateInfo)

class TeamMatesContainer : public Component {
 public:
  NEEDS(m_PlayerCamera, m_Resources, m_GameFlow)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &TeamMatesContainer::OnUpdateGame, 5); }
  void OnUpdateGame(const Game::MatchView& match) {
    // Points into the frame, so the list is good for this update only.
    std::vector<const PlayerHolder*> mates;
    if (match.frame.Config().IsTeamGame() && match.local.valid()) {
      const uint8_t team = match.frame.Global().playerHolders[match.local].team;
      for (const PlayerHolder& holder : match.frame.players())
        if (holder.team == team && holder.player != match.local && appears(match.frame, holder))
          mates.push_back(&holder);
    }
    // Also runs with an empty list, so that cards go away when there is no team or no local
    // player.
    m_Mates->show(int(mates.size()), [&](int i, Object& card) {
      const PlayerHolder& mate = *mates[size_t(i)];
      card.get<TeamMateInfo>()->show(match, mate, m_Resources->GetPlayerName(match, mate.player),
                                     m_Resources->GetPlayerSkinName(match, mate.player),
                                     m_Resources->GetTeamPlayerColor(true, match, mate.player), *m_PlayerCamera);
    });
  }
  FIELDS(m_Mates)

 private:
  // In modes with large teams, only the friends with whom the player came are shown.
  bool appears(const Frame& f, const PlayerHolder& mate) const {
    // Other modes show the whole team.
    const GameType type = f.Config().gameType;
    if (type != GameType::HeadHunter && type != GameType::Teambattle && type != GameType::Payload) return true;
    // A friend without a player id can't be looked up in the party, so he gets no card here;
    // without a game flow, nobody does.
    const RuntimePlayer* data = f.GetPlayerOrBotData(mate);
    return m_GameFlow && data && data->playerId &&
           m_GameFlow->GetInPartyIndex(*data->playerId) != IGameFlow::NOT_IN_PARTY;
  }
  OptionalRef<IGameFlow> m_GameFlow;
  Ref<Tiles> m_Mates;
  Ref<Game::PlayerCamera> m_PlayerCamera;
  Ref<Game::GameResourceManager> m_Resources;
};
COMPONENT(TeamMatesContainer)

}  // namespace QV::Gui
