#include "servers/identity/IdentityServer.h"

#include <openssl/evp.h>

#include "framework/basics/Cipher.h"
#include "tools/json/json.h"

using Corvane::Core::randomText;

namespace {
constexpr int64_t CODE_SECONDS = 300, TOKEN_SECONDS = 3600;

// Clients know the number 14, which tells them that this user doesn't exist any more.
enum ErrorCode {
  BROKEN = 1,
  UNKNOWN_USER = 14,
  BAD_CODE = 20,
  USED_ELSEWHERE = 21,
  HAS_PROVIDER = 22,
  NOT_LINKED = 23
};

struct Refused {
  ErrorCode code;
  const char* message;
};

std::string hashOf(const std::string& text) {
  unsigned char bytes[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), bytes, &size, EVP_sha256(), nullptr);
  return Corvane::Core::base64({bytes, size});
}
}  // namespace

struct IdentityServer::Asked {
  json fields;
  int64_t now;
  std::string text(const char* name) const { return fields.value(name, std::string()); }
};

struct IdentityServer::Operation {
  std::string_view name;
  json (IdentityServer::*answer)(const Asked& asked);
};
const IdentityServer::Operation IdentityServer::OPERATIONS[] = {
    {"signUp", &IdentityServer::signUp},      // a new guest
    {"signIn", &IdentityServer::signIn},      // the user whom a platform's user is linked to, or a new one
    {"signOut", &IdentityServer::signOut},    // the session ends
    {"reload", &IdentityServer::reload},      // the user as he is now
    {"link", &IdentityServer::link},          // signing in as the platform's user leads to this user from now on
    {"unlink", &IdentityServer::unlink},      // signing in as the platform's user no longer leads to this one
    {"update", &IdentityServer::update},      // his name and picture
    {"token", &IdentityServer::token},        // an ID token for game servers
    {"platform", &IdentityServer::platform},  // turns a platform user's secret into a code for signIn and link
};

IdentityServer::IdentityServer(Database& database) : m_Database(database) {
  for (const char* table :
       {"identityUsers (id TEXT PRIMARY KEY, displayName TEXT, photo TEXT)",
        "identityLinks (provider TEXT, platformUser TEXT, name TEXT, user TEXT, PRIMARY KEY (provider, platformUser), "
        "UNIQUE (user, provider))",
        "identitySessions (session TEXT PRIMARY KEY, user TEXT)",
        "identityCodes (code TEXT PRIMARY KEY, provider TEXT, platformUser TEXT, name TEXT, until INTEGER)",
        "identityTokens (token TEXT PRIMARY KEY, user TEXT, until INTEGER)"})
    m_Database.run(("CREATE TABLE IF NOT EXISTS " + std::string(table)).c_str());
}

// A refused operation has changed only one thing in the database: the code that came with it is used up. That change is
// kept, as a code works only once.
std::string IdentityServer::answer(const std::string& operation, const std::string& body, int64_t now) {
  Database::Change change(m_Database);
  json reply;
  try {
    auto known = std::find_if(std::begin(OPERATIONS), std::end(OPERATIONS),
                              [&](const Operation& each) { return each.name == operation; });
    if (known == std::end(OPERATIONS)) throw Refused{BROKEN, "there is no such operation"};
    Asked asked{json::parse(body), now};
    if (!asked.fields.is_object()) throw Refused{BROKEN, "an object is needed"};
    reply = (this->*known->answer)(asked);
  } catch (const Refused& refused) {
    reply = {{"error", refused.code}, {"message", refused.message}};
  } catch (const json::exception& error) {
    reply = {{"error", BROKEN}, {"message", error.what()}};
  }
  change.keep();
  return reply.dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string IdentityServer::userWithToken(const std::string& idToken, int64_t now) {
  return m_Database.value("SELECT user FROM identityTokens WHERE token = ? AND until > CAST(? AS INTEGER)",
                          {idToken, std::to_string(now)});
}

// ---- Users

nlohmann::json IdentityServer::signUp(const Asked&) { return newSession(newUser()); }

nlohmann::json IdentityServer::signIn(const Asked& asked) {
  PlatformUser platformUser = platformUserOf(asked);
  std::string user = linkedTo(platformUser);
  if (user.empty()) addLink(user = newUser(), platformUser);
  return newSession(user);
}

nlohmann::json IdentityServer::signOut(const Asked& asked) {
  m_Database.run("DELETE FROM identitySessions WHERE session = ?", {asked.text("session")});
  return json::object();
}

nlohmann::json IdentityServer::reload(const Asked& asked) { return {{"user", record(userOf(asked))}}; }

nlohmann::json IdentityServer::update(const Asked& asked) {
  std::string user = userOf(asked);
  m_Database.run("UPDATE identityUsers SET displayName = ?, photo = ? WHERE id = ?",
                 {asked.text("displayName"), asked.text("photo"), user});
  return {{"user", record(user)}};
}

nlohmann::json IdentityServer::token(const Asked& asked) {
  std::string user = userOf(asked), token = randomText();
  m_Database.run("DELETE FROM identityTokens WHERE until < CAST(? AS INTEGER)", {std::to_string(asked.now)});
  m_Database.run("INSERT INTO identityTokens VALUES (?, ?, CAST(? AS INTEGER))",
                 {token, user, std::to_string(asked.now + TOKEN_SECONDS)});
  return {{"token", token}};
}

std::string IdentityServer::newUser() {
  std::string id = randomText();
  m_Database.run("INSERT INTO identityUsers VALUES (?, '', '')", {id});
  return id;
}

nlohmann::json IdentityServer::newSession(const std::string& user) {
  std::string session = randomText();
  m_Database.run("INSERT INTO identitySessions VALUES (?, ?)", {session, user});
  return {{"session", session}, {"user", record(user)}};
}

nlohmann::json IdentityServer::record(const std::string& user) {
  json records = json::array();
  for (auto& row : m_Database.rows(
           "SELECT provider, platformUser, name FROM identityLinks WHERE user = ? ORDER BY provider", {user}))
    records.push_back({{"providerId", row[0]}, {"userId", row[1]}, {"displayName", row[2]}});
  return {{"id", user},
          {"providerId", "firebase"},
          {"displayName", m_Database.value("SELECT displayName FROM identityUsers WHERE id = ?", {user})},
          {"records", std::move(records)}};
}

std::string IdentityServer::userOf(const Asked& asked) {
  std::string user = m_Database.value("SELECT user FROM identitySessions WHERE session = ?", {asked.text("session")});
  if (user.empty()) throw Refused{UNKNOWN_USER, "nobody has this session"};
  return user;
}

// ---- Users of platforms

nlohmann::json IdentityServer::link(const Asked& asked) {
  std::string user = userOf(asked);
  PlatformUser platformUser = platformUserOf(asked);
  std::string present = linkedTo(platformUser);
  if (present.empty()) {
    for (auto& row : m_Database.rows("SELECT provider FROM identityLinks WHERE user = ?", {user}))
      if (row[0] == platformUser.provider) throw Refused{HAS_PROVIDER, "another user of this platform is linked"};
    addLink(user, platformUser);
  } else if (present != user) {
    throw Refused{USED_ELSEWHERE, "this user of the platform is linked to somebody else"};
  }
  return {{"user", record(user)}};
}

nlohmann::json IdentityServer::unlink(const Asked& asked) {
  std::string user = userOf(asked), provider = asked.text("providerId");
  if (m_Database.rows("SELECT 1 FROM identityLinks WHERE user = ? AND provider = ?", {user, provider}).empty())
    throw Refused{NOT_LINKED, "no user of this platform is linked"};
  m_Database.run("DELETE FROM identityLinks WHERE user = ? AND provider = ?", {user, provider});
  return {{"user", record(user)}};
}

// Gives a platform's user a code that proves who he is. He must send his secret, as others may know his id.
nlohmann::json IdentityServer::platform(const Asked& asked) {
  std::string provider = asked.text("providerId"), secret = asked.text("secret"), code = randomText();
  if (provider.empty() || secret.size() < 16) throw Refused{BAD_CODE, "a provider and a secret are needed"};
  std::string id = hashOf(provider + "\n" + secret).substr(0, 20);
  m_Database.run("DELETE FROM identityCodes WHERE until < CAST(? AS INTEGER)", {std::to_string(asked.now)});
  m_Database.run("INSERT INTO identityCodes VALUES (?, ?, ?, ?, CAST(? AS INTEGER))",
                 {code, provider, id, asked.text("name"), std::to_string(asked.now + CODE_SECONDS)});
  return {{"userId", id}, {"code", code}};
}

IdentityServer::PlatformUser IdentityServer::platformUserOf(const Asked& asked) {
  std::string code = asked.text("code"), provider = asked.text("providerId");
  auto rows = m_Database.rows(
      "SELECT platformUser, name FROM identityCodes WHERE code = ? AND provider = ? AND until > CAST(? AS INTEGER)",
      {code, provider, std::to_string(asked.now)});
  m_Database.run("DELETE FROM identityCodes WHERE code = ?", {code});
  if (rows.empty()) throw Refused{BAD_CODE, "this code isn't valid, or not any more"};
  return {provider, rows[0][0], rows[0][1]};
}

std::string IdentityServer::linkedTo(const PlatformUser& platformUser) {
  return m_Database.value("SELECT user FROM identityLinks WHERE provider = ? AND platformUser = ?",
                          {platformUser.provider, platformUser.id});
}

void IdentityServer::addLink(const std::string& user, const PlatformUser& platformUser) {
  m_Database.run("INSERT INTO identityLinks VALUES (?, ?, ?, ?)",
                 {platformUser.provider, platformUser.id, platformUser.name, user});
}
