/*
 * Connecting to the name server brings the region list, which triggers the pings; their results go
 * into the owner's pingCache, and then the pinger disconnects.
 */
#include "game/match/networking/RealtimePinger.h"

#include "game/match/networking/RealtimeConnection.h"

namespace QV::Networking {

RealtimePinger::RealtimePinger(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client)
    : OnlineObserver(owner, client) {
  on(m_Client.regionListReceived, [this] { m_Client.pingRegions(); });
  on(m_Client.regionsPinged, [this] { PingsGained(); });
  // Comes last, so that both handlers are in place before any event can arrive.
  m_Client.connectToNameServer();
}

void RealtimePinger::PingsGained() {
  m_Owner.pingCache.FillByNetwork(m_Client.regions());
  Disconnect();
}

bool RealtimePinger::OnMaxCCuReached(RealtimeMaxCCUReached& event) {
  event.when = RealtimeMaxCCUReached::PING;
  return false;
}

}  // namespace QV::Networking
