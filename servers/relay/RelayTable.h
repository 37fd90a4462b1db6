/*
 * Runs a relay region and its clients on a clock that moves only in tick(). Each client opens a
 * Line, whose Wire holds reliable messages in two queues, while datagrams go through one
 * MemoryNetwork with the weather of the test. A tick carries the devices' messages to the region,
 * cuts lines that were silent too long, ticks the region and then pumps the clients.
 */
#pragma once
// For tests: devices around a region of the relay, in one process and on one clock, with connections as bad as a test
// wants.
//
//   RelayTable table;
//   RelayTable::Device& anna = table.add("anna");
//   anna.client.connectToRegion("us");
//   table.pass(1);  // second

#include "framework/realtime/RealtimeClient.h"
#include "lockstep/session/MemoryNetwork.h"
#include "servers/relay/RelayRegion.h"

class RelayTable {
 public:
  explicit RelayTable(NetworkWeather weather = {}, int users = 1000, int seed = 1)
      : m_Datagrams(weather, seed),
        m_Region({{{"us", 0}}, users}, [this](int line, const Message& m) { send(line, m); }) {}

  struct Device {
    Device(RelayTable& table, const std::string& user, std::string ticket)
        : client(std::make_unique<Network>(table, *this)) {
      client.appVersion = "p:1";
      client.userId = client.nickName = user;
      client.ticket = std::move(ticket);
    }
    bool isCutOff = false;
    bool isAsleep = false;  // the game's process stands still
    Corvane::Core::RealtimeClient client;
  };
  // Devices are held by pointer, as each client's network keeps a reference to its Device: the
  // address must stay when the list grows.
  Device& add(const std::string& user, std::string ticket = "") {
    return *m_Devices.emplace_back(std::make_unique<Device>(*this, user, std::move(ticket)));
  }
  Device& deviceOf(const Corvane::Core::RealtimeClient& client) {
    return **std::ranges::find_if(m_Devices, [&](auto& device) { return &device->client == &client; });
  }
  // The device is gone without leaving: the relay finds out by its silence.
  void kill(Device& device) {
    // Must come before the erasing, or the Line's destructor would tell the region that the line
    // was closed.
    device.isCutOff = true;
    std::erase_if(m_Devices, [&](auto& each) { return each.get() == &device; });
  }

  void tick() {
    // Steps of 16, 17 and 17 ms make 50 in three ticks, in step with now: 16, 33, 50.
    m_Datagrams.pass(m_Ticks % 3 ? 17 : 16);
    now = ++m_Ticks * 1000 / 60;
    // Goes through a copy, since cut() erases from m_Lines. The copied pointers keep the wires
    // alive meanwhile.
    for (auto& [number, line] : std::map(m_Lines)) {
      for (auto& bytes : std::exchange(line->toRelay, {}))
        if (auto message = Corvane::Core::unpack<Corvane::Core::ToRelay>(bytes))
          m_Region.receive(number, std::move(*message));
      while (auto bytes = m_Datagrams.receive(2 * number)) m_Region.receiveMatch(number, *bytes);
      if (!m_Region.awaits(number, double(now - line->lastHeard) / 1000)) cut(number);
    }
    m_Region.tick();
    for (size_t i = 0; i < m_Devices.size(); i++)
      if (!m_Devices[i]->isAsleep) m_Devices[i]->client.pump(now);
  }
  void pass(double seconds) {
    for (int ticks = int(seconds * 60); ticks > 0; ticks--) tick();
  }
  RelayRegion& region() { return m_Region; }
  int64_t now = 0;

 private:
  using Message = Corvane::Core::FromRelay;
  using Bytes = Corvane::Core::Bytes;
  // A device's line and the relay share the wire, which lives until both have dropped it.
  struct Wire {
    std::deque<Bytes> toRelay, toDevice;
    int64_t lastHeard = 0;
    bool isBroken = false;
  };
  class Line final : public Corvane::Core::RelayLine {
   public:
    Line(RelayTable& table, Device& device) : m_Table(table), m_Device(device), m_Number(++table.m_LastLine) {
      m_Wire->lastHeard = table.now;
      table.m_Lines[m_Number] = m_Wire;
    }
    ~Line() override {
      if (!m_Device.isCutOff) m_Table.cut(m_Number, true);
    }
    bool isOpen() const override { return !m_Wire->isBroken; }
    bool isBroken() const override { return m_Wire->isBroken && !m_Device.isCutOff; }
    void send(const Bytes& message) override {
      if (m_Device.isCutOff) return;
      m_Wire->toRelay.push_back(message);
      // Only reliable messages end the silence that tick() measures; a datagram leaves lastHeard
      // as it is.
      m_Wire->lastHeard = m_Table.now;
    }
    std::optional<Bytes> receive() override {
      if (m_Device.isCutOff || m_Wire->toDevice.empty()) return std::nullopt;
      Bytes message = std::move(m_Wire->toDevice.front());
      m_Wire->toDevice.pop_front();
      return message;
    }
    void beginDatagrams(uint32_t, uint64_t) override {}
    void sendDatagram(std::span<const uint8_t> bytes) override {
      if (!m_Device.isCutOff && !bytes.empty())
        m_Table.m_Datagrams.send(2 * m_Number, Bytes(bytes.begin(), bytes.end()));
    }
    std::optional<Bytes> receiveDatagram() override {
      // Taken off the network even when cut off, so such datagrams are lost, while the messages in
      // toDevice wait.
      auto bytes = m_Table.m_Datagrams.receive(2 * m_Number + 1);
      return m_Device.isCutOff ? std::nullopt : bytes;
    }

   private:
    RelayTable& m_Table;
    Device& m_Device;
    int m_Number;
    std::shared_ptr<Wire> m_Wire = std::make_shared<Wire>();
  };
  struct Network final : Corvane::Core::RelayNetwork {
    Network(RelayTable& table, Device& device) : table(table), device(device) {}
    std::unique_ptr<Corvane::Core::RelayLine> open(uint16_t) override { return std::make_unique<Line>(table, device); }
    RelayTable& table;
    Device& device;
  };

  // Does nothing for a number that is gone, so a Line may die after the relay has cut it. The line
  // is erased before the region hears of it: what the region still sends there is dropped by
  // send().
  void cut(int number, bool hasClosed = false) {
    auto known = m_Lines.find(number);
    if (known == m_Lines.end()) return;
    known->second->isBroken = true;
    m_Lines.erase(known);
    m_Region.lost(number, hasClosed);
  }
  void send(int number, const Message& message) {
    auto known = m_Lines.find(number);
    if (known == m_Lines.end()) return;
    auto* match = std::get_if<Corvane::Core::relay::Match>(&message);
    if (match && match->message.size() <= 1200) m_Datagrams.send(2 * number + 1, match->message);
    else known->second->toDevice.push_back(Corvane::Core::pack(message));
  }

  int64_t m_Ticks = 0;  // 64 bits, as tick() multiplies it by 1000 and long fuzz tests go through days of this clock
  int m_LastLine = 0;
  std::map<int, std::shared_ptr<Wire>> m_Lines;
  MemoryNetwork m_Datagrams;
  RelayRegion m_Region;
  // Declared last and so destroyed first: the lines of dying clients still call cut(), which needs
  // m_Lines and m_Region.
  std::vector<std::unique_ptr<Device>> m_Devices;
};
