/*
 * Keeps its own tally of a battle and sets it against the result that the game reports. GameStart
 * leads to begin, which clears the tally and listens to the session's kills and assists; the end
 * of the battle stores the reported result and its tick. The entry into the menu then compares
 * both, and each difference goes into found as a sentence. A filled m_Mode marks a battle that is
 * still to be compared, so a menu entry without one does nothing.
 */
#include "playtests/journey/Witness.h"

#include "game/flow/events/FlowEvents.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/control/SimEventHandler.h"
#include "game/requests/PlayerDataRequest.h"

using namespace QV::Events;

Witness::Witness(Corvane::Core::EventAggregator& events) {
  events.GetEvent<GameStart>().Subscribe(this, [this](auto& game) { begin(game.gameDefinition->modeName()); });
  events.GetEvent<BattleEndedForMe>().Subscribe(this, [this](const BattleEndedForMe& end) {
    m_Reports++;
    m_Result = end.result;
    m_EndTick = Session::Default()->verified().Number;
  });
  // A death adds 1 if either the bot preset is empty or the NPCs' creator is missing, and still
  // only 1 if both are.
  events.GetEvent<SomeoneDiedEvent>().Subscribe(
      this, [this](auto& death) { m_Unknown += death.botPreset.empty() || !death.npcsAssetCreator; });
  // A new login cuts the battle off: nothing is compared.
  events.GetEvent<QV::Server::RelogEvent>().Subscribe(this, [this](auto&) { m_Mode.clear(); });
  events.GetEvent<GameFlowEnterMenu>().Subscribe(this, [this](auto&) {
    if (m_Mode.empty()) return;
    compare("reports", 1, m_Reports);
    compare("kills", m_Kills, m_Result.playerKills);
    compare("assists", m_Assists, m_Result.playerAssists);
    compare("kinds of NPCs", 1,
            m_Result.gameMode && m_Result.gameMode->modeName() == m_Mode && m_Result.npcsAssetCreator);
    compare("deaths of somebody unknown", 0, m_Unknown);
    m_Mode.clear();
    m_Seen.clear();
  });
}

void Witness::begin(const std::string& mode) {
  m_Mode = mode;
  m_Kills = m_Assists = m_Reports = m_Unknown = 0;
  // Until the battle has ended for the player, every tick passes the check in the two handlers
  // below.
  m_EndTick = INT32_MAX;
  Session& game = *Session::Default();
  const PlayerRef me(game.localSlot(0));
  m_Seen = {game.events.Subscribe<EventKilled>([=, this](const EventKilled& killed, int32_t tick) {
              const bool isHero = killed.killedType == EntityTypes::PlayerCharacter;
              // A hero who dies by his own damage is no kill of his.
              const bool byMe = killed.damageData.origin == me && killed.killedEntityData != me.slot();
              m_Kills += isHero && byMe && tick <= m_EndTick;
            }),
            game.events.Subscribe<EventAssisted>([=, this](const EventAssisted& assist, int32_t tick) {
              m_Assists += assist.who == me && tick <= m_EndTick;
            })};
}

void Witness::compare(const char* what, int seen, int reported) {
  if (seen != reported)
    found.insert(m_Mode + ": " + std::to_string(reported) + " " + what + " were reported, but it was " +
                 std::to_string(seen));
}
