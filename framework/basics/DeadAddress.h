#pragma once
// For tests: the name two.test has two addresses, 127.0.0.2 and 127.0.0.1. While a DeadAddress exists, connections to
// its port at 127.0.0.2 get no answer, as with a broken IPv6 network. Only one file of a program may include this.

#include <arpa/inet.h>
#include <dlfcn.h>
#include <netdb.h>
#include <unistd.h>

#include <cstring>

class DeadAddress {
 public:
  explicit DeadAddress(int port) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(uint16_t(port));
    inet_pton(AF_INET, "127.0.0.2", &place.sin_addr);
    const auto* address = reinterpret_cast<const sockaddr*>(&place);
    // The port's queue has room for one connection, which m_Guest takes. Later connections get no answer at all, not
    // even a refusal.
    const bool isFull = bind(m_Door, address, sizeof place) == 0 && listen(m_Door, 0) == 0 &&
                        connect(m_Guest, address, sizeof place) == 0;
    if (!isFull) throw std::runtime_error("127.0.0.2 can't be made silent");
  }
  ~DeadAddress() {
    close(m_Guest);
    close(m_Door);
  }

 private:
  const int m_Door = socket(AF_INET, SOCK_STREAM, 0), m_Guest = socket(AF_INET, SOCK_STREAM, 0);
};

// Replaces the system's getaddrinfo in the whole program.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
  static const auto usual = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!name || std::strcmp(name, "two.test") != 0) return usual(name, service, hints, found);
  const int error = usual("127.0.0.2", service, hints, found);
  return error ? error : usual("127.0.0.1", service, hints, &(*found)->ai_next);
}
