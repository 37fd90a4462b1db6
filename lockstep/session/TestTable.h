#pragma once
// Some devices around a table, for tests: an input authority in the middle, and a network as bad as one likes.
//
//   TestTable table(2, {.delay = 100, .loss = 5});
//   Session session(game, {.runtimeConfig = bytes, .networkClient = &table.line(0)});
//   table.tick({&session, ...});

#include "lockstep/session/InputAuthority.h"
#include "lockstep/session/MemoryNetwork.h"
#include "lockstep/session/Session.h"

class TestTable {
 public:
  struct Line final : Connection {
    TestTable& table;
    int participant;
    bool cutOff = false;

    Line(TestTable& table, int participant) : table(table), participant(participant) {}
    void send(std::vector<uint8_t> message) override {
      message.push_back(uint8_t(participant));  // who sent it
      if (!cutOff) table.network.send(AUTHORITY, std::move(message));
    }
    std::optional<std::vector<uint8_t>> receive() override {
      auto message = table.network.receive(participant);
      return cutOff ? std::nullopt : message;
    }
  };

  explicit TestTable(int participants, NetworkWeather weather = {}, bool debugAllowed = false)
      : network(weather),
        authority({.participants = participants, .debugAllowed = debugAllowed},
                  [this](int to, std::vector<uint8_t> message) { network.send(to, std::move(message)); }) {
    for (int i = 0; i < participants; i++) m_Lines.push_back(std::make_unique<Line>(*this, i));
  }

  Line& line(int participant) { return *m_Lines[size_t(participant)]; }

  // Lets a sixtieth of a second pass. A participant whose session is null is away.
  void tick(const std::vector<Session*>& sessions) {
    network.pass(m_Ticks++ % 3 ? 17 : 16);
    while (auto message = network.receive(AUTHORITY)) {
      int from = message->back();
      message->pop_back();
      authority.receive(from, *message);
    }
    authority.tick();
    for (Session* session : sessions)
      if (session) session->step();
  }

  static constexpr int AUTHORITY = -1;  // the authority's number in the network
  MemoryNetwork network;
  InputAuthority authority;

 private:
  std::vector<std::unique_ptr<Line>> m_Lines;
  int m_Ticks = 0;
};
