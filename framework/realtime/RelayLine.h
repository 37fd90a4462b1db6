#pragma once
// A connection to one region of the relay: a stream of messages in order, and datagrams that may get lost. It sends and
// receives only while one of its functions is called, and none of them waits.

#include "framework/realtime/RelayMessages.h"

namespace Corvane::Core {

class RelayLine {
 public:
  virtual ~RelayLine() = default;
  virtual bool isOpen() const = 0;
  virtual bool isBroken() const = 0;  // true: this connection can't be used any more
  virtual void send(const Bytes& message) = 0;
  virtual std::optional<Bytes> receive() = 0;
  virtual void beginDatagrams(uint32_t device, uint64_t key) = 0;  // device and key mark each datagram
  virtual void sendDatagram(std::span<const uint8_t> bytes) = 0;
  virtual std::optional<Bytes> receiveDatagram() = 0;
};

class RelayNetwork {
 public:
  virtual ~RelayNetwork() = default;
  virtual std::unique_ptr<RelayLine> open(uint16_t port) = 0;  // a port of the relay; 0: the one in its address
};

// `address` is a host and a port, such as "relay.example:5055". open(0) uses that port.
std::unique_ptr<RelayNetwork> relayAt(const std::string& address);

}  // namespace Corvane::Core
