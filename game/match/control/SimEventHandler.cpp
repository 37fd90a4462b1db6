/*
 * Listens to the simulation's events during a match and passes them on as events for the screens,
 * along with sounds, music, camera and input changes. The runner's signals set the frame:
 * hearAll() subscribes when a game starts, and the subscriptions go when it is destroyed, so
 * handlers can rely on m_Game. They take a new Moment when they need the state and let
 * MatchRecords build the data to publish. endForMe() reports the local player's result once a
 * match, and GameEnded() shows the end. For a match that is already running, resume() brings the
 * screens to where earlier events would have left them.
 */
#include "game/match/control/SimEventHandler.h"

#include <cmath>

#include "engine/core/ComponentClass.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "game/match/control/EndGameScreenData.h"
#include "game/match/hub/Standings.h"
#include "game/match/hub/Units.h"
#include "game/match/networking/ConnectionEvents.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/CoinModes.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Game {

using namespace Events;

COMPONENT(SimEventHandler)

void SimEventHandler::Constructor(MatchRunner& runner) {
  runner.gameStarted.add(this, [this](Session& game) { hearAll(game); });
  runner.gameDestroyed.add(this, [this](Session&) {
    // The subscriptions go first, because their callbacks use m_Game without a check.
    m_SimEvents.clear();
    m_Game = nullptr;
    if (m_SoundManager) m_SoundManager->StopMusic();  // or it would go on in the main menu
  });
}

// Binds a handler to its event type and keeps the subscription in m_SimEvents, which holds it
// until the game is destroyed.
template <class Event> void SimEventHandler::hear(void (SimEventHandler::*handler)(const Event&)) {
  m_SimEvents.push_back(m_Game->events.Subscribe<Event>([this, handler](const Event& event, int32_t tick) {
    const float ticksASecond = float(m_Game->config().updateRate);
    // Set before the handler runs, so the handler can report when the event happened. The rollback
    // window is taken off the tick, and the result is rounded to whole seconds: with a window of
    // 60 and 30 ticks a second, tick 1000 gives 940 / 30, or 31.
    m_EventSecond = int(std::lround(float(tick - m_Game->config().rollbackWindow) / ticksASecond));
    (this->*handler)(event);
  }));
}

void SimEventHandler::hearAll(Session& game) {
  m_Game = &game;
  // The state of the last match has to be cleared before anything can arrive. Otherwise endForMe()
  // would stay silent in the new match, and teams marked in the old one would count as out.
  m_HasEndedForMe = false;
  m_EventSecond = -1;
  m_TeamsOut.clear();
  hear(&SimEventHandler::OnPlayerStartSpawn);
  hear(&SimEventHandler::OnEventPlayerFullySpawned);
  hear(&SimEventHandler::OnSomethingKilled);
  hear(&SimEventHandler::OnAssisted);
  hear(&SimEventHandler::OnTeamEliminated);
  hear(&SimEventHandler::OnDamageDealed);
  hear(&SimEventHandler::OnItemTaken);
  hear(&SimEventHandler::OnSoloGameEnd);
  hear(&SimEventHandler::OnTeamGameEnd);
  hear(&SimEventHandler::OnStartNewRound);
  hear(&SimEventHandler::OnRoundEnd);
  hear(&SimEventHandler::OnRoudCleaned);
  hear(&SimEventHandler::OnRespawnAllowed);
  hear(&SimEventHandler::OnPassTimeToGameEnd);
  hear(&SimEventHandler::OnEventAmbushWarning);
  hear(&SimEventHandler::OnCoinInGridNear);
  // A first tick above 0 means that the match was already running. resume() needs m_Game and the
  // state reset above, so it comes last.
  if (game.initialTick() > 0) resume();
}

void SimEventHandler::play(std::string_view sound) const {
  if (m_SoundManager)
    m_SoundManager->PlayMenuSound(Corvane::Core::SoundEntryBase::named(sound), false, SoundLayers::GUI_INFO_LAYER);
}

void SimEventHandler::SetInputs(bool state) {
  // Switches only those components beside m_Input that take input. The others on the same object
  // stay as they are.
  for (auto& part : m_Input->object().components())
    if (auto* control = dynamic_cast<Corvane::Core::PlayerInput::IInputIteractable*>(part.get()))
      control->setEnabled(state);
}

// ---- Back into a match

void SimEventHandler::resume() {
  const Moment moment(*m_Game);
  const PlayerHolder& local = moment.verified.Global().playerHolders[moment.local];
  const Globals& match = moment.verified.Global();
  // gameEnded is set after a round as well as after the match. At frame 500, a roundStartFrame of
  // 620 means that another round is coming, while one of 100 belongs to the round that was just
  // played, so the match is over.
  const bool isRoundOver = match.gameEnded && match.mapData.roundStartFrame >= moment.verified.Number;
  const bool isOver = match.gameEnded && !isRoundOver;  // no round follows
  const bool isReplaced = bool(local.bot), isOut = local.state == PlayerState::MissSpawnTime;
  // There is nothing to come back to if the match is over, a bot has the seat, the time to spawn
  // was missed or the frame holds no data for the player. Nothing has been published yet at this
  // point.
  if (isOver || isReplaced || isOut || !moment.verified.GetPlayerData(local.player)) return m_Control->giveUp(isOver);
  publish(GameReconnected{});
  SetInputs(local.state == PlayerState::Live && !isRoundOver);
  // The order of these checks matters. A pause between rounds is handled first, whether the player
  // is dead or not. Next come the dead, then those who haven't spawned, and only a living hero
  // reaches the end.
  if (isRoundOver) return resumeBetweenRounds(moment, local);
  if (local.state == PlayerState::Dead) return resumeDead(moment, local);
  if (local.state != PlayerState::Live) return pickSpawn(local);
  // The hero already stands on the map, so there is nobody to spectate. The spawn event that hides
  // the spawn screen came before the player returned, so the hiding is published here.
  m_PickSpawn->SkipSpawnPick(local.character, local.player, local.team, {});
  publish(HideSpawnPickEvent{.setPrepared = false});
}

// The player came back between two rounds. OnRoundEnd() shows how the last round ended, as on the other players'
// screens.
void SimEventHandler::resumeBetweenRounds(const Moment& moment, const PlayerHolder& local) {
  // Only in a tournament does a dead player count as out here. In the other game types he is
  // treated between rounds like a living one.
  const bool isOut = local.state == PlayerState::Dead && moment.verified.Config().gameType == GameType::Tournament;
  if (isOut) resumeDead(moment, local);  // the other players go on without him
  else m_PickSpawn->SkipSpawnPick(local.character, local.player, local.team, {});
  // There is no event to tell where the camera should look, so the player's own spawn position and
  // the ground's height there are used.
  const Vec2 place = local.spawnPosition;
  OnRoundEnd({.cameraLookPoint = place, .cameraLookH = mapData(moment.verified).GetHeightForPosition(place, 100, 1)});
}

// The hero died before the player came back into the match. Shows what always follows a death: another player to watch,
// or the end screen.
void SimEventHandler::resumeDead(const Moment& moment, const PlayerHolder& local) {
  const MatchRecords records = recordsOf(moment);
  const auto death = records.deathOf(local);
  // The killer is watched by default. A living mate replaces him below.
  PlayerRef toSpectate = local.deathSource.origin;
  // The two tests follow those in OnPlayerKilled(): a death in a solo mode ends the match for the
  // player at once, in a team mode only if no mate is alive.
  if (const auto* solo = dynamic_cast<const DeathmatchDieData*>(death.get())) endForMe(local, int(solo->place));
  if (const auto* team = dynamic_cast<const TeamDeathmatchDieData*>(death.get())) {
    const auto players = moment.verified.players();
    const auto mate = std::ranges::find_if(players, [&](const PlayerHolder& holder) {
      return holder.team == local.team && holder.state == PlayerState::Live;
    });
    if (mate != players.end()) toSpectate = mate->player;
    else endForMe(local, int(team->teamPlace));
  }
  m_PickSpawn->SkipSpawnPick(local.character, local.player, local.team, toSpectate);
  // The player watches if he can be revived or if the mode allows no respawn. The end-screen data
  // goes out only where respawning is allowed but this death can't be undone.
  if (death->canRevive || !moment.verified.Config().AllowRespawn())
    return publish(ShowSpectateEvent{.checkEndScreen = false});
  publish(Gui::EndGameScreenData(records.killerOf(local.deathSource), records.killedBy(local.deathSource), *death));
}

// ---- Spawns

void SimEventHandler::OnPlayerStartSpawn(const EventPlayerCharacterSpawned& event) {
  if (event.player == m_Game->localSlot(0)) publish(HideSpawnPickEvent{.setPrepared = false});
}

void SimEventHandler::OnEventPlayerFullySpawned(const EventPlayerSpawnFinished& event) {
  const Moment moment(*m_Game);
  if (event.player == moment.local) {
    const PlayerHolder& local = moment.now.Global().playerHolders[event.player];
    // Has to be checked before camera and input are set up, or the player would be given a hero
    // that a bot controls. Outside multiplayer a bot in the seat is accepted.
    if (local.bot && moment.game.gameMode() == GameMode::Multiplayer) return loseSeat();
    m_PlayerCamera->ShowForPlayer(event.character, event.player, true, local.team, false);
    SetInputs(true);
    // The hero may return late in the match. The music for the near end must then go on instead of
    // being replaced by the battle's opening music.
    if (m_SoundManager && m_BattleStartedMusic && !m_SoundManager->isMusic(m_NearEndSound))
      m_SoundManager->PlayMusic(m_BattleStartedMusic, 0, false);
  }
  // A player whom nobody else brought back has himself or an invalid ref in aliveBy, and that is
  // an ordinary spawn, not a revival.
  if (event.aliveBy != event.player && event.aliveBy.valid())
    publish(PlayerRevivedEvent{event.player == moment.local, event.aliveBy == moment.local, event.player});
}

// A bot has taken the player's seat.
void SimEventHandler::loseSeat() {
  // Unlike GameEnded(), this passes false, since the match goes on with the bot. canReconnect is
  // false because the seat is no longer free.
  if (m_Control) m_Control->EndGame(false);
  publish(Networking::GameDisconnected{.canReconnect = false});
}

void SimEventHandler::pickSpawn(const PlayerHolder& holder) {
  const Moment moment(*m_Game);
  m_HudCamera->ShowHud(true);
  // The camera may still be following the killer from the last death.
  m_PlayerCamera->ResetKillCam();
  // Once the time before the spawn has run out, the choice is skipped and the last step is shown
  // at once. With time left, the normal screen opens.
  const bool isLate = moment.now.Config().ToPrespawnTime(moment.now, holder) <= 0;
  isLate ? m_PickSpawn->SetFinalSpawnStep(holder) : m_PickSpawn->Show();
}

void SimEventHandler::OnRespawnAllowed(const EventRespawnAllowed& event) {
  if (event.forPlayer == m_Game->localSlot(0)) pickSpawn(Moment(*m_Game).now.Global().playerHolders[event.forPlayer]);
}

// ---- Deaths

void SimEventHandler::OnSomethingKilled(const EventKilled& event) {
  const Moment moment(*m_Game);
  const MatchRecords records = recordsOf(moment);
  const PlayerRef killer = event.damageData.origin;
  using enum EntityTypes;
  // Sorts by what was destroyed. Players have their own handler. Crates are reported whoever
  // opened them, with a flag that tells opening from shooting. Barrels are ignored, and whatever
  // remains matters only if the local player did it.
  switch (event.killedType) {
    case PlayerCharacter: return OnPlayerKilled(event);
    case BonusCrate:
    case SmallCrate:
      return publish(CrateOpenedEvent(event.killedType, killer,
                                      event.damageData.sourceTypeCode == sourceCode::NOT_KILLED, event.hitPosition,
                                      m_EventSecond, event.toKill));
    case Barrel: return;
    default: break;
  }
  const auto& npcs = m_Resources->cast.npcs;
  // The local player gets a kill only if the damage names a source. For a zombie, the index of its
  // base kind goes along with its own, so that variants can be counted together; other kinds
  // report the same number twice.
  if (killer.valid() && killer == moment.local && event.damageData.sourceTypeCode != 0)
    publish(KillSomethingByLocal{.killedByData = records.killedBy(event.damageData),
                                 .dieTime = m_EventSecond,
                                 .coordinates = event.hitPosition,
                                 .entityType = event.killedType,
                                 .killedEntityData = event.killedEntityData,
                                 .killedEntityParentData = npcs && event.killedType == Zombie
                                                               ? npcs->GetBaseZombieIndex(event.killedEntityData)
                                                               : event.killedEntityData,
                                 .npcsAssetCreator = npcs});
}

void SimEventHandler::OnPlayerKilled(const EventKilled& event) {
  const Moment moment(*m_Game);
  const MatchRecords records = recordsOf(moment);
  // For a killed player, killedEntityData is his index among the holders.
  const PlayerHolder& dead = moment.verified.Global().playerHolders[event.killedEntityData];
  const PlayerHolder& local = moment.verified.Global().playerHolders[moment.local];
  // Both are true if the player killed himself. That is why the congratulation below also asks for
  // !isMe.
  const bool isMe = dead.player == moment.local, byMe = event.damageData.origin == moment.local;
  const bool canRevive = moment.verified.Config().CanRevive();
  // Takes the mark off, so only one death counts as the fall of the team. The team must already be
  // marked when this event arrives.
  const bool isTeamOut = m_TeamsOut.erase(dead.team) > 0;
  auto death = records.deathOf(dead);
  // Only a killer who is a player has a legend to show. For zombies and mercenaries the event
  // carries none.
  if (isMe) {
    const PlayerInfo killer = records.killerOf(event.damageData);
    publish(KilledMe{killer.isPlayer ? std::optional(killer.legendLink) : std::nullopt});
  }
  if (byMe && !isMe) {
    play("YouKillEnemy");
    // The second value tells whether the victim may still be revived. It is false once his team
    // has fallen, even in a mode with revivals.
    publish(PlayerKilledByLocalEvent{m_Resources->GetPlayerName(moment, dead.player), canRevive && !isTeamOut, false});
  }
  if (isTeamOut) tellMatesOut(moment, dead);
  announceWhoIsLeft(*death);
  const GameType type = moment.verified.Config().gameType;
  const bool isOut = type == GameType::TeamDeathmatch || type == GameType::Tutorial || type == GameType::Teambattle;
  // Only a living player is told about a fallen mate. NO_TEAM is excluded, or strangers without a
  // team would count as mates.
  if (isOut && !isMe && dead.team == local.team && dead.team != NO_TEAM && local.state == PlayerState::Live)
    publish(TeammateDieEvent{canRevive, dead.player, dead.diePosition});

  // The player has died in a mode in which he doesn't come back.
  if (const auto* solo = dynamic_cast<const DeathmatchDieData*>(death.get()); solo && isMe)
    endForMe(dead, int(solo->place));
  // The last member of the player's team has died.
  if (const auto* team = dynamic_cast<const TeamDeathmatchDieData*>(death.get());
      team && team->fromLocalPlayerTeam && !team->canRevive)
    endForMe(local, int(team->teamPlace));
  const auto* plunder = dynamic_cast<const PlunderDieData*>(death.get());

  // If this death has ended the match for the player, endForMe() has already published his result
  // by now.
  publish(SomeoneDiedEvent{.killed = records.infoOf(dead.player),
                           .killer = records.killerOf(event.damageData),
                           .killedByData = records.killedBy(event.damageData),
                           .modeSpecificData = death,
                           .dieTime = m_EventSecond,
                           .coordinates = event.hitPosition,
                           .h = event.hitH,
                           .botPreset = records.botPresetOf(dead),
                           .npcsAssetCreator = m_Resources->cast.npcs});
  // Holds for whomever the camera follows, not just the local player: the view moves on to the one
  // who made the kill.
  if (m_PlayerCamera->showedFor == event.toKill) m_PlayerCamera->playerToSpectate = event.damageData.origin;
  if (!isMe) return;
  SetInputs(false);
  play("InGameDie");
  // In a coin mode without respawn, the match ends here for this player alone. The empty winner
  // tells endSolo() so.
  if (plunder && !plunder->showEndScreen) endSolo({}, event.hitPosition, event.hitH);
}

void SimEventHandler::announceWhoIsLeft(const DieEventData& death) {
  // The place of whoever has just gone out is one more than the number left: place 3 means that 2
  // remain. Announcements are made at 10, 5 and 2 players, or at 5 and 2 teams. A team counts only
  // when its last member has fallen; until then the place stays 0 and nothing is announced.
  int place = 0;
  if (const auto* solo = dynamic_cast<const DeathmatchDieData*>(&death)) {
    place = int(solo->place);
    if (place == 3 || place == 6 || place == 11) publish(LivingPlayersChange(place - 1));
  } else if (const auto* team = dynamic_cast<const TeamDeathmatchDieData*>(&death); team && !team->canRevive) {
    place = int(team->teamPlace);
    if (place == 3 || place == 6) publish(LivingTeamsChange(place - 1));
  }
  if (place == 3 && m_SoundManager && m_NearEndSound) m_SoundManager->PlayMusic(m_NearEndSound);
}

void SimEventHandler::OnAssisted(const EventAssisted& event) {
  const Moment moment(*m_Game);
  // Helping in one's own death doesn't count as an assist.
  if (event.who == moment.local && event.killed != moment.local)
    publish(PlayerAssistedByLocalEvent{m_Resources->GetPlayerName(moment, event.killed)});
}

// When the last standing member of a team falls, its members who were only knocked down are out, too. Tells the player
// about those whom he had knocked down.
void SimEventHandler::tellMatesOut(const Moment& moment, const PlayerHolder& last) {
  // The last member is left out, because OnPlayerKilled() has already reported him if the player
  // made that kill.
  for (const PlayerHolder& holder : moment.verified.players())
    if (holder.player != moment.local && holder.player != last.player && holder.team == last.team &&
        holder.deathSource.origin == moment.local)
      publish(PlayerKilledByLocalEvent{m_Resources->GetPlayerName(moment, holder.player), false, true});
}

// ---- What counts for tasks and the battle's report

void SimEventHandler::OnDamageDealed(const EventDamageDealed& event) {
  // Damage is frequent, so hits by others are turned away before a moment and its records are
  // built.
  if (event.damageData.origin != m_Game->localSlot(0)) return;
  const Moment moment(*m_Game);
  publish(LocalPlayerDealDamage{recordsOf(moment).killedBy(event.damageData), event.damage});
}

void SimEventHandler::OnItemTaken(const EventItemTaken& event) {
  if (event.byPlayer != m_Game->localSlot(0)) return;
  publish(ItemTakeEvent{event.position, m_EventSecond, event.itemData});
}

void SimEventHandler::OnPassTimeToGameEnd(const EventRemainToGameEnd& event) {
  // Only two times get a message, but each event plays a sound whose name contains its number: 30
  // plays Only30SecondsRemaining and shows nothing. If the simulation sends another number, a
  // sound with that name is needed.
  if (event.seconds == 60 || event.seconds == 15) publish(PlunderEndTimeComing(event.seconds));
  play("Only" + std::to_string(event.seconds) + "SecondsRemaining");
  if (event.seconds == 15 && m_SoundManager && m_NearEndSound) m_SoundManager->PlayMusic(m_NearEndSound);
}

// A horde that would only rise after the match's end isn't announced.
void SimEventHandler::OnEventAmbushWarning(const EventAmbushWarning&) {
  const Frame& f = Moment(*m_Game).verified;
  const auto* ambush = f.single<AmbushEventData>();
  const auto end = endFrameOf(f);
  // With the end at frame 800, a horde due at 900 is kept quiet and one due at 700 is announced.
  // If either frame is unknown, the warning goes out.
  if (!ambush || !end || ambush->ambushFrame < *end) publish(ZombieHordeSoonEvent());
}

// ---- Rounds

void SimEventHandler::OnRoundEnd(const EventRoundEnd& event) {
  // Also called by resumeBetweenRounds() with a made-up event, so it must not depend on anything
  // but the camera's place in the event and the current state.
  const Moment moment(*m_Game);
  const MatchRecords records = recordsOf(moment);
  const GameType type = moment.verified.Config().gameType;
  if (type == GameType::Tournament) publish(records.tournamentRound());
  if (type == GameType::Teambattle)
    publish(ShowRoundEndTeamBattle{records.rounds(), toWorld(event.cameraLookPoint, event.cameraLookH)});
}

void SimEventHandler::OnStartNewRound(const EventStartNewRound&) {
  publish(NewRoundStarted{});
  const PlayerHolder& local = Moment(*m_Game).now.Global().playerHolders[m_Game->localSlot(0)];
  // Whoever is still in picks a new place to spawn. A dead player stays out of the coming round
  // and watches it, with the HUD shown and the camera released from his killer.
  if (local.state != PlayerState::Dead) return pickSpawn(local);
  m_HudCamera->ShowHud(true);
  m_PlayerCamera->ResetKillCam();
  publish(ShowSpectateEvent{.checkEndScreen = true});
}

// ---- The end

void SimEventHandler::endForMe(const PlayerHolder& holder, int place, std::string_view tune, int inTeamPosition) {
  // Several events can end the match for the same player, and only the first counts. If he dies in
  // fourth place, that result is reported; when the match ends later, endSolo() calls again and
  // neither a second result nor a second sound follows.
  if (std::exchange(m_HasEndedForMe, true)) return;
  BattleEndedForMe end{recordsOf(Moment(*m_Game)).resultOf(holder)};
  // resultOf() leaves these fields open, because only the caller knows the place.
  end.result.onTime = m_EventSecond;
  end.result.playerPosition = place;
  end.result.inTeamPosition = inTeamPosition;
  publish(end);
  if (!tune.empty()) play(tune);
}

// If there is no `winner`, the match has ended only for this player, because he died. Others play on, so he hasn't won,
// even if he leads.
void SimEventHandler::endSolo(PlayerRef winner, Vec2 place, Fixed h) {
  const Moment moment(*m_Game);
  auto data = recordsOf(moment).soloEnd(winner);
  const auto& places = dynamic_cast<const SoloGameEndData&>(*data).playersForPlaces;
  // Places that nobody holds are null in this list, so the line is checked before it is read.
  auto mine = std::ranges::find_if(places, [](const auto& line) { return line && line->isLocal; });
  if (moment.local.valid() && mine != places.end()) {
    const bool isWon = winner.valid() && mine == places.begin();
    // isPlaced: a match about coins is over. Its end screen has sounds for the best places, so LoseSound isn't played.
    const bool isPlaced = winner.valid() && isAboutCoins(moment.verified.Config().gameType);
    // The index in the list gives the place: the third line is place 3. In survival, a dead player
    // stands in the second line behind the empty first one, so he gets place 2 and hears
    // LoseSound.
    endForMe(moment.verified.Global().playerHolders[moment.local], int(mine - places.begin()) + 1,
             isWon      ? "WinSound"
             : isPlaced ? ""
                        : "LoseSound");
  }
  GameEnded(std::move(data), place, h);
}

void SimEventHandler::OnTeamGameEnd(const EventTeamGameEnd& event) {
  const Moment moment(*m_Game);
  auto data = recordsOf(moment).teamEnd(event.winnerTeam);
  // Null for the game types whose end is told by places instead of two sides. The winner's team
  // then decides between place 1 and 2.
  const auto* sides = dynamic_cast<const TeamEndGameDataBase*>(data.get());
  if (moment.local.valid()) {
    const PlayerHolder& local = moment.verified.Global().playerHolders[moment.local];
    // The number of the result doubles as the place, and 1 is taken as a win for the sound below.
    // Renumbering GameMatchResult would change both.
    const int place = sides ? int(sides->gameMatchResult) : local.team == event.winnerTeam ? 1 : 2;
    const bool isDrawn = sides && sides->gameMatchResult == GameMatchResult::Draw;
    endForMe(local, place, place == 1 ? "WinSound" : isDrawn ? "" : "LoseSound", sides ? sides->inTeamPosition() : 0);
  }
  // The clock ended the match, not a death: the event has no place to look at.
  const bool isByTime = event.cameraLookH < 0;
  // Without two sides the event's own values are kept, and a negative height then tells
  // GameEnded() to leave the camera alone.
  const auto [place, h] = sides && isByTime ? winnerOf(*sides) : std::pair(event.cameraLookPoint, event.cameraLookH);
  GameEnded(std::move(data), place, h);
}

std::pair<Vec2, Fixed> SimEventHandler::winnerOf(const TeamEndGameDataBase& sides) const {
  const Moment moment(*m_Game);
  const bool isLost = sides.gameMatchResult == GameMatchResult::Lost;
  const auto& best = isLost ? sides.GetOtherTeam().players : sides.GetLocalTeam().players;
  // After a defeat the camera goes to the best player of the other team, who stands first in the
  // sorted list. After a win or a draw, or if that team is empty, it goes to the local player.
  const PlayerRef winner = isLost && !best.empty() ? PlayerRef(best.front().playerNum) : moment.local;
  if (!winner.valid()) return {};
  const PlayerHolder& holder = moment.verified.Global().playerHolders[winner];
  const auto* transform = moment.verified.get<Transform2D>(holder.character);
  const auto* vertical = moment.verified.get<TransformVertical>(holder.character);
  // The hero may no longer be on the map. Then the place where he died is shown.
  if (!transform || !vertical) return {holder.diePosition, holder.dieH};
  return {transform->Position, vertical->Position};
}

void SimEventHandler::GameEnded(std::shared_ptr<const GameEndEventData> data, Vec2 place, Fixed h) {
  const bool isOutOfTime = h < 0;  // the match was decided at no place: the camera stays where it is
  publish(ShowGameEndEvent{std::move(data), isOutOfTime ? m_PlayerCamera->position() : toWorld(place, h)});
  if (m_SoundManager) m_SoundManager->StopMusic();
  // Comes after the end event, so the screens have their data before the control ends the game.
  // endSolo() also gets here when others are still playing.
  if (m_Control) m_Control->EndGame(true);
}

}  // namespace QV::Game
