/*
 * Plays a tiny web server for one sign-in, without a thread of its own. Each call of hasCome
 * accepts at most one waiting connection, reads what has arrived on all of them, and answers and
 * closes those whose request is complete. read takes the state and the code from the request's
 * first line; once the state has matched, hasCome stays true and the code can be fetched.
 * challengeFor stands apart and derives the text that is sent along with the sign-in.
 */
#include "framework/spreadsheets/BrowserReply.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <list>
#include <map>

#include "framework/basics/Cipher.h"

namespace Corvane::Core {
using boost::asio::ip::tcp;

struct BrowserReply::Door {
  // Bound to the loopback address, so other machines can't reach it.
  explicit Door(int port) : acceptor(context, {boost::asio::ip::address_v4::loopback(), uint16_t(port)}) {
    // hasCome is called in each frame and must not wait for a browser.
    acceptor.non_blocking(true);
  }
  struct Guest {
    tcp::socket socket;
    // A request may arrive in pieces over several calls, and is gathered here.
    std::string heard;
  };
  // Declared first, because the acceptor and the sockets need it until they are destroyed. It is
  // never run, as nothing here is asynchronous.
  boost::asio::io_context context;
  tcp::acceptor acceptor;
  std::list<Guest> guests;  // browsers open more connections than they use
};

BrowserReply::BrowserReply(int port, std::string state) : m_State(std::move(state)) {
  try {
    m_Door = std::make_unique<Door>(port);
  } catch (const std::exception& error) {
    throw std::runtime_error("nobody can answer at port " + std::to_string(port) + ": " + error.what());
  }
}
// Stands here because unique_ptr can only delete a Door where its definition is known.
BrowserReply::~BrowserReply() = default;

bool BrowserReply::hasCome() {
  boost::system::error_code error;
  tcp::socket guest(m_Door->context);
  m_Door->acceptor.accept(guest, error);
  if (!error) {
    guest.non_blocking(true);
    m_Door->guests.push_back({std::move(guest), ""});
  }
  // The condition does the work as well: true means that the connection is finished, and erasing
  // it closes its socket.
  std::erase_if(m_Door->guests, [&](Door::Guest& each) {
    constexpr size_t MOST = 16 << 10;
    char data[2048];
    const size_t size = each.socket.read_some(boost::asio::buffer(data), error);
    // would_block only means that nothing new has arrived, so the guest stays. Other errors, and
    // the end of the stream, remove it.
    if (error) return error != boost::asio::error::would_block;
    each.heard.append(data, size);
    // An empty line ends the request's headers. Until it comes the guest is kept, but not beyond
    // 16384 bytes.
    if (each.heard.find("\r\n\r\n") == each.heard.npos) return each.heard.size() > MOST;
    read(each.heard);
    // A request that comes before the right state, such as for the page's icon, gets an empty
    // page.
    const std::string text = m_HasCome ? "You can close this page and go back to the tool." : "";
    boost::asio::write(each.socket,
                       boost::asio::buffer("HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\nConnection: close\r\n"
                                           "Content-Length: " +
                                           std::to_string(text.size()) + "\r\n\r\n" + text),
                       error);
    return true;
  });
  return m_HasCome;
}

static std::string decoded(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); i++) {
    // "%2F" becomes "/". A percent sign without two characters behind it is copied as it is.
    if (text[i] == '%' && i + 2 < text.size()) {
      result += char(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16));
      i += 2;
    } else {
      result += text[i];
    }
  }
  return result;
}

// Reads the first line of a request, such as "GET /?state=...&code=... HTTP/1.1".
void BrowserReply::read(const std::string& request) {
  // In "GET /?state=a&code=b HTTP/1.1" the question mark is at 5 and the next space at 20, which
  // leaves the 14 characters "state=a&code=b". The minimum keeps the search inside the text when
  // there is no question mark.
  const size_t from = request.find('?'), to = request.find(' ', std::min(from, request.size()));
  if (!request.starts_with("GET /?") || to == request.npos) return;
  std::map<std::string, std::string, std::less<>> fields;
  std::string_view rest(request.data() + from + 1, to - from - 1);
  while (!rest.empty()) {
    const std::string_view field = rest.substr(0, rest.find('&'));
    // A field without "=" becomes a name with an empty value; the minimum here and in the next
    // line keeps both positions within the field.
    const size_t equals = std::min(field.find('='), field.size());
    fields[decoded(field.substr(0, equals))] = decoded(field.substr(std::min(equals + 1, field.size())));
    // Removes the field and the "&" behind it, which the last field lacks.
    rest.remove_prefix(std::min(field.size() + 1, rest.size()));
  }
  if (fields["state"] != m_State) return;
  // If there is no code, this stores an empty text, which code() reports as a refusal.
  m_Code = fields["code"];
  m_HasCome = true;
}

std::string challengeFor(const std::string& verifier) {
  const std::string digits = sha256(verifier);
  Bytes bytes;
  // The hash comes as hexadecimal digits, but the challenge is made from its bytes: 64 digits give
  // 32 bytes. Their base64 text has 44 characters, or 43 without the padding, and the two
  // replacements make it fit for a URL.
  for (size_t i = 0; i < digits.size(); i += 2) bytes.push_back(uint8_t(std::stoi(digits.substr(i, 2), nullptr, 16)));
  std::string text = base64(bytes);
  while (text.ends_with('=')) text.pop_back();
  std::replace(text.begin(), text.end(), '+', '-');
  std::replace(text.begin(), text.end(), '/', '_');
  return text;
}

}  // namespace Corvane::Core
