#pragma once
// Events that a match publishes for the rest of the game: that it begins, who dies, how each round and the match end.
// Times are whole seconds of the match.

#include "engine/core/Vector.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/model/ItemComponents.h"

enum class BattleEffect : uint8_t;

namespace QV::Meta {
class PlayerLegend;
}

namespace QV::Events {

// ---- The start

struct GameStartConnectingAndLoading {
  const Server::BeforeBattleDatabaseResult* startResponse;
};
struct EveryoneIsReadyToStartGame {
  bool isReconnect;
};
struct ConnectedToBattle {
  std::string modeAnalyticsName, battleId, region;
  bool isLocal;  // true: a battle offline
  std::string mapName;
  int playerCount, botCount;
  bool reconnect;
  int partySize;
  BattleEffect modifier1, modifier2;
};
struct GameStart {
  std::shared_ptr<const GameModeSetting> gameDefinition;
  const Meta::PlayerLegend* selectedLegend;
};
struct GameReconnected {};  // the player is back in his battle, and his device has caught up with the others

// ---- During the match

struct ItemTakeEvent {  // the player himself has taken something
  Vec2 coordinates;
  int onTime;
  TakeableItemData itemData;
  std::string GetTypeName() const;  // for analytics, as is GetItemName
  std::string GetItemName() const;
};
struct LocalPlayerDealDamage {
  std::shared_ptr<const KilledByData> damageSourceData;
  uint16_t damage;
};
struct SomeoneDiedEvent {
  PlayerInfo killed, killer;
  std::shared_ptr<const KilledByData> killedByData;
  std::shared_ptr<const DieEventData> modeSpecificData;
  int dieTime;
  Vec2 coordinates;
  Fixed h;
  std::string botPreset;
  std::shared_ptr<const NpcsAssetCreator> npcsAssetCreator;
};
struct TeammateDieEvent {
  bool canRevive;
  PlayerRef playerRef;
  Vec2 diePos;
};
struct PlayerKilledByLocalEvent {
  std::string playerName;
  bool canRevive;
  bool infoOnly;  // true: the victim was knocked down, which was already reported, and is out for good now
};
struct PlayerAssistedByLocalEvent {
  std::string deadOneName;
};
struct PlayerRevivedEvent {
  bool localPlayerRevived, byLocalPlayer;
  PlayerRef playerRef;
};
struct KillSomethingByLocal {
  std::shared_ptr<const KilledByData> killedByData;
  int dieTime;
  Vec2 coordinates;
  EntityTypes entityType;
  // For a zombie, killedEntityData is its kind, and killedEntityParentData the kind of which that kind is a variant.
  int killedEntityData, killedEntityParentData;
  std::shared_ptr<const NpcsAssetCreator> npcsAssetCreator;
};
struct CrateOpenedEvent {
  CrateOpenedEvent(EntityTypes type, PlayerRef opener, bool openedItself, Vec2 position, int onTime, EntityRef crate);
  std::string eventType, openType;
  Vec2 position;
  int onTime;
  EntityRef crate;
};
struct ShowSpectateEvent {
  bool checkEndScreen;  // waits until the player has closed an open end screen
};
struct HideSpawnPickEvent {
  bool setPrepared;
};

// ---- Rounds and the end

struct NewRoundStarted {};
struct ShowRoundEndTournament {
  struct Line {
    int playerPosition;
    Meta::LegendLink legend;
    std::string playerName;
    uint8_t inTeamIndex;
    int heroLevel, playerIcon, playerTitle, playerFlag, playerOriginalWinstreak;
    bool isLocalsTeam;
  };
  int finishedRound, totalRounds;
  std::vector<Line> players;
  int youIndex;
  int startRoundPlayers;
};
struct ShowRoundEndTeamBattle {
  std::shared_ptr<const WipeoutEndGameData> gameData;
  engine::Vector3 killCamPos;
};
struct ShowGameEndEvent {
  std::shared_ptr<const GameEndEventData> data;
  engine::Vector3 lastDiePosition;  // where the kill camera looks
};

}  // namespace QV::Events
