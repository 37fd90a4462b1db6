#pragma once
#include "framework/realtime/RealtimeClient.h"
#include "game/match/networking/IRealtimeObserver.h"

namespace QV::Networking {

class RealtimeConnection;

// The base of observers that use the relay. A listener that on() adds is removed when the observer is destroyed:
//
//   on(m_Client.joinedRoom, [this] { showSeats(); });
class OnlineObserver : public IRealtimeObserver {
 public:
  OnlineObserver(RealtimeConnection& owner, Corvane::Core::RealtimeClient& client) : m_Owner(owner), m_Client(client) {}
  ~OnlineObserver() override {
    for (engine::Subscription& listener : m_Listeners) listener.end();
  }
  bool IsRunning() const override { return m_IsRunning; }
  void Disconnect() override {
    m_Client.disconnect();
    if (!m_Client.hasLine()) m_IsRunning = false;  // without a connection, no event will tell that it has ended
  }
  void OnDisconnectedFromRealtime() override { m_IsRunning = false; }

 protected:
  using Properties = Corvane::Core::Properties;
  using Member = Corvane::Core::RoomMember;
  template <class... Told, class Call> void on(engine::Event<Told...>& event, Call call) {
    m_Listeners.push_back(event.add([this, call = std::move(call)](Told... told) {
      if (m_IsRunning) call(told...);
    }));
  }

  RealtimeConnection& m_Owner;
  Corvane::Core::RealtimeClient& m_Client;
  bool m_IsRunning = true;

 private:
  std::vector<engine::Subscription> m_Listeners;
};

}  // namespace QV::Networking
