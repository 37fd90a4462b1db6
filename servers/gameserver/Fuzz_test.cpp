// Client and server read what the other sends. Here they get texts that are nearly right; the seeds lie in corpus/, and
// what once did harm is added there. FUZZ_SECONDS=600 in the environment runs it longer, best in a build with
// sanitizers.
#include <doctest/doctest.h>

#include <chrono>
#include <fstream>
#include <random>

#include "framework/basics/HeardLog.h"
#include "framework/server/Chat.h"
#include "framework/server/LoginActions.h"
#include "framework/server/Secrets.h"
#include "framework/server/StompMessage.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/SocialRequests.h"
#include "servers/gameserver/Chat.h"

using namespace Corvane::Core;
using namespace QV::Server;

namespace {
// Makes broken texts out of good ones: each line of a corpus file is a seed, and next() returns a
// changed copy of one. The random numbers start differently in each run, so a text that fails has
// to be taken from the test's output; a rerun won't repeat it.
struct Mutator {
  std::vector<std::string> seeds;
  std::mt19937 random{std::random_device{}()};

  explicit Mutator(const char* name) {
    // The path is relative, so the tests must be started from the directory that contains
    // servers/.
    std::ifstream file(std::string("servers/gameserver/corpus/") + name);
    for (std::string line; std::getline(file, line);) seeds.push_back(line);
    // Without seeds, seed() would read beyond the end of an empty vector.
    REQUIRE_FALSE(seeds.empty());
  }
  // Gives 0 to count - 1, and 0 for a count of 0, where the remainder would be undefined.
  size_t below(size_t count) { return count ? random() % count : 0; }
  const std::string& seed() { return seeds[below(seeds.size())]; }

  std::string next() {
    // Besides punctuation of JSON, forms and frames, these include a number too large for 64 bits,
    // one too large for a double, and a byte that never occurs in valid UTF-8.
    static const std::string PIECES[] = {
        "\"",    "{",   "}",  "[", "]",   ":",       ",",    "null", "-1",   "99999999999999999999",
        "1e999", "%00", "%",  "&", "=",   "\\u0000", "\xff", "\n",   "\r\n", "|",
        "/",     "{}",  "[]", "0", "true"};
    std::string text = seed();
    // Makes none to four changes, so some texts stay as they were and test the good path too.
    for (size_t changes = below(5); changes > 0; changes--) {
      // The position may be the very end, where inserting is still allowed. The count stays inside
      // the text: with 10 characters and position 7 it is 0 to 3, and it is never above 12.
      size_t at = below(text.size() + 1), count = below(std::min<size_t>(text.size() - at, 12) + 1);
      switch (below(5)) {
        case 0: text.erase(at, count); break;
        case 1: text.insert(at, PIECES[below(std::size(PIECES))]); break;
        case 2: text.replace(at, count, PIECES[below(std::size(PIECES))]); break;
        case 3: text.insert(at, seed().substr(0, below(60))); break;
        default:
          if (at < text.size()) text[at] = char(random());
      }
    }
    return text;
  }
};

// The search goes on behind the inserted text, so it ends even if by contains what. An empty what
// would match forever and must not be passed.
std::string replaced(std::string text, const std::string& what, const std::string& by) {
  for (size_t at = text.find(what); at != text.npos; at = text.find(what, at + by.size()))
    text.replace(at, what.size(), by);
  return text;
}

template <class Call> void forAWhile(Call call) {
  using Clock = std::chrono::steady_clock;
  const char* wanted = std::getenv("FUZZ_SECONDS");
  // Three tests call this, and each gets a third of the time: 600 seconds make 200000 milliseconds
  // for each. Another test that calls it needs another divisor.
  auto end = Clock::now() + std::chrono::milliseconds(wanted ? std::atoi(wanted) * 1000 / 3 : 300);
  int64_t count = 0;
  for (; Clock::now() < end; count++) call();
  if (wanted) MESSAGE(count << " texts");
}

// Lets a test hand a reply straight to OnResponse, without sending a request. OnSuccess does
// nothing, so only the reading of the reply is tested.
template <class Action> struct Receiving : Action {
  Receiving() : Action("request") {}
  void OnSuccess() override {}
};
// Takes two steps: signing up returns a user, and that user, sent back as JSON, is exchanged for
// the token.
std::string idToken(Requests& requests) {
  json user = json::parse(requests.answerIdentity("signUp", "{}"));
  return json::parse(requests.answerIdentity("token", user.dump()))["token"];
}
json registered(Requests& requests, const std::string& idToken) {
  return json::parse(requests.answer("registerorlogin", "clientVersion=1.0.0&firebaseToken=" + idToken));
}

struct Reader : ChatSession {
  void send(const std::string& text) override { heard = text; }
  std::string heard;
};
}  // namespace

TEST_CASE("the server answers every request with JSON that has a result code") {
  Mutator texts("requests.txt");
  Requests requests("", "1.0.0");
  std::string identity = idToken(requests), token = registered(requests, identity)["token"];
  forAWhile([&] {
    // The placeholders are filled in after the changes, so those left intact become valid values
    // and the request can get past the login.
    std::string request = replaced(replaced(texts.next(), "IDENTITY", identity), "TOKEN", token);
    // Splits the name from the body at the first space. Without one, the last character is cut off
    // and the body is empty: "login" becomes "logi". For an empty text the subtraction wraps
    // around to npos, and both parts are empty.
    size_t space = std::min(request.find(' '), request.size() - 1);
    json reply = json::parse(requests.answer(request.substr(0, space), request.substr(space + 1)), nullptr, false);
    // Unreadable JSON gives a discarded value instead of an exception, and that isn't an object. A
    // missing id reads as null and fails as well.
    if (!reply.is_object() || !reply["id"].is_number()) FAIL(request);
    // Later requests must use the newest token; if the reply has none, the old one is kept.
    if (request.starts_with("registerorlogin") || request.starts_with("login")) token = reply.value("token", token);
  });
}

TEST_CASE("the client refuses unreadable replies with an error") {
  HeardLog log;
  Mutator texts("replies.txt");
  TextMap form;
  forAWhile([&] {
    std::string reply = texts.next();
    // The actions are new for each text, so that no result is left over from the one before.
    Receiving<ServerActionOf<BattleEndServerResult>> battle;
    Receiving<ServerActionOf<ShopResponse>> purchase;
    Receiving<ServerActionOf<GetAllMessagesResult>> messages;
    Receiving<ServerActionOf<RegisterOrLoginServerResult>> login;
    Receiving<ServerActionOf<QV::Meta::GetQuasarVolleyDataResult>> download;
    for (ServerAction* action :
         std::initializer_list<ServerAction*>{&battle, &purchase, &messages, &login, &download}) {
      action->OnResponse(reply);
      // An action may count as successful only if the reply says so in its id.
      if (action->isSuccess() && action->dataBaseResultObject()->id != DatabaseResult::Success) FAIL(reply);
    }
    (void)withoutSecrets(reply);
    log.lines.clear();
    log.problems.clear();
  });
}

TEST_CASE("a reply that would end the client is unreadable") {
  HeardLog log;
  // The brackets balance, so only the depth is unusual. A reader that goes one call deeper for
  // each bracket could run out of stack here.
  const std::string deep = std::string(200000, '[') + std::string(200000, ']');
  Receiving<ServerActionOf<ShopResponse>> purchase;
  purchase.OnResponse(R"({"id": 1, "shopData": )" + deep + "}");
  CHECK_FALSE(purchase.isSuccess());
}

TEST_CASE("both sides of the socket survive any message") {
  HeardLog log;
  Mutator texts("frames.txt");
  Requests requests("", "1.0.0");
  std::string player = registered(requests, idToken(requests))["hashedId"];
  Chat chat(requests);
  Reader session;
  session.playerId = player;
  chat.enter(session);
  EventAggregator events;
  ChatParser parser(events);
  forAWhile([&] {
    // A seed is a single line, so | stands for a line break in it. The NUL at the end closes the
    // frame, as STOMP demands.
    std::string frame = replaced(replaced(texts.next(), "|", "\n"), "PLAYER", player) + '\0';
    try {
      chat.receive(session, frame);
    } catch (const std::invalid_argument&) {  // refused
    }
    // The client's side gets the same frame even if the server refused it, and here no exception
    // is allowed.
    StompHelper::StompMessage message = StompHelper::StompMessageSerializer::Deserialize(frame);
    parser.ParseMessage("c", message.Body);
    parser.ParseMessages("c", message.Body);
    // Keeps a long run from piling up subscriptions, just as clearing the log does for its lines.
    if (session.subscriptions.size() > 50) session.subscriptions.clear();
    log.lines.clear();
    log.problems.clear();
  });
}
