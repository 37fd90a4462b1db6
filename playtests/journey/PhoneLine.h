#pragma once
// For tests: a proxy between one device and the relay. It can cut off this device without the relay noticing at once.
// Its port is the relay's and only its address differs, as the relay tells devices on which port to connect. The
// proxy forwards bytes once in each frame of the game: tests let game time pass far faster than real time, so if a
// thread of its own fell behind on a busy machine, the relay would seem silent for many seconds.

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>

#include "engine/core/Engine.h"

class PhoneLine : public engine::Referable {
 public:
  explicit PhoneLine(const std::string& relay)
      : m_Relay(boost::asio::ip::make_address("127.0.0.1"), uint16_t(std::stoi(relay.substr(relay.rfind(':') + 1)))) {
    boost::asio::co_spawn(m_Context, open(), boost::asio::detached);
    engine::Engine::current().at(engine::Stage::Input).add(this, [this] { carryAll(); });
  }
  void carryAll() {
    m_Context.restart();
    m_Context.poll();
  }
  std::string address() const { return "127.0.0.2:" + std::to_string(m_Acceptor.local_endpoint().port()); }
  void setBroken(bool isBroken) {
    m_IsBroken = isBroken;
    for (const Socket& phone : m_Phones) phone->close();
    m_Phones.clear();
  }

 private:
  using Tcp = boost::asio::ip::tcp;
  using Socket = std::shared_ptr<Tcp::socket>;

  boost::asio::awaitable<void> open() {
    while (true) {
      const auto phone = std::make_shared<Tcp::socket>(co_await m_Acceptor.async_accept(boost::asio::use_awaitable));
      if (m_IsBroken) continue;
      const auto relay = std::make_shared<Tcp::socket>(m_Context);
      co_await relay->async_connect(m_Relay, boost::asio::use_awaitable);
      m_Phones.push_back(phone);
      m_Relays.push_back(relay);
      boost::asio::co_spawn(m_Context, carry(phone, relay), boost::asio::detached);
      boost::asio::co_spawn(m_Context, carry(relay, phone), boost::asio::detached);
    }
  }
  static boost::asio::awaitable<void> carry(Socket from, Socket to) try {
    for (char bytes[4096];;) {
      const size_t count = co_await from->async_read_some(boost::asio::buffer(bytes), boost::asio::use_awaitable);
      co_await boost::asio::async_write(*to, boost::asio::buffer(bytes, count), boost::asio::use_awaitable);
    }
  } catch (const boost::system::system_error&) {  // one end is closed
  }

  boost::asio::io_context m_Context;
  Tcp::endpoint m_Relay;
  Tcp::acceptor m_Acceptor{m_Context, Tcp::endpoint(boost::asio::ip::make_address("127.0.0.2"), m_Relay.port())};
  std::vector<Socket> m_Phones, m_Relays;
  bool m_IsBroken = false;
};
