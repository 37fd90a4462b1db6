/*
 * Keeps the signed-in user of each named account on the device and changes him through requests to
 * the identity server. Each operation goes through ask(), which posts a question as JSON and turns
 * a refusal into an exception. Only after a good reply does an account replace its stored user, so
 * a failed request leaves the old one in place. The accounts share the client's address, time-out
 * and storage.
 */
#include "framework/accounts/IdentityClient.h"

#include "engine/core/ComponentClass.h"
#include "framework/accounts/IdentityRecords.h"
#include "framework/content/config/Json.h"
#include "framework/server/HttpPost.h"

namespace Corvane::Core {

COMPONENT(IdentityClient)

// ---- One account

class IdentityClient::Instance : public IdentityInstance {
 public:
  // Loads the stored user at once, so user() can answer before any request is made. The load needs
  // m_RecordName, which therefore has to stay declared before m_SignedIn.
  Instance(IdentityClient& client, std::string name)
      : m_Client(client),
        m_RecordName(recordName(client.m_Enviroment->object().name(), name)),
        m_SignedIn(client.m_PersistenceModule->Load<SignedInUser>(m_RecordName)) {}

  const IdentityUser* user() const override { return m_SignedIn.session.empty() ? nullptr : &m_SignedIn.user; }

  engine::Task<> signInAnonymously() override {
    IdentityQuestion question;
    IdentityReply reply = co_await m_Client.ask("signUp", question);
    keep(reply);
  }
  engine::Task<> signIn(Credential credential, std::string expectedUser) override {
    IdentityQuestion question{.providerId = credential.providerId, .code = credential.code};
    IdentityReply reply = co_await m_Client.ask("signIn", question);
    // The reply already carries a new session. If it is for the wrong user, that session is ended
    // and the stored user isn't touched.
    if (!expectedUser.empty() && reply.user.value().id != expectedUser) {
      (void)endSession(reply.session);
      throw IdentityError(IdentityError::UNKNOWN_USER, "the credential belongs to another user");
    }
    keep(reply);
  }
  void signOut() override {
    // The device forgets the user without waiting for the server, so signing out works without a
    // network too.
    if (!user()) return;
    (void)endSession(m_SignedIn.session);
    m_SignedIn = {};
    save();
  }
  engine::Task<> reload() override { return change("reload", IdentityQuestion()); }
  engine::Task<> link(Credential credential) override {
    return change("link", {.providerId = credential.providerId, .code = credential.code});
  }
  engine::Task<> unlink(std::string providerId) override { return change("unlink", {.providerId = providerId}); }
  engine::Task<> updateProfile(std::string displayName, std::optional<std::string> photo) override {
    // A missing photo is sent as an empty text, so the server can't tell the two apart.
    return change("update", {.displayName = displayName, .photo = photo.value_or("")});
  }
  engine::Task<std::string> idToken() override {
    // The token is asked for anew on each call and isn't stored.
    IdentityQuestion question{.session = session()};
    IdentityReply reply = co_await m_Client.ask("token", question);
    co_return reply.token;
  }

 private:
  std::string session() const {
    if (!user()) throw IdentityError(IdentityError::UNKNOWN_USER, "nobody is signed in");
    return m_SignedIn.session;
  }
  engine::Task<> change(std::string operation, IdentityQuestion question) {
    // Remembers for which session the question is asked. If session A asks for a reload and the
    // player has signed in with session B before the answer comes, the answer for A is dropped
    // instead of overwriting B's user. The same happens after a sign-out, when the session is
    // empty.
    std::string session = question.session = this->session();
    IdentityReply reply = co_await m_Client.ask(operation, question);
    if (m_SignedIn.session != session) co_return;  // another user has signed in meanwhile
    m_SignedIn.user = reply.user.value();
    save();
  }
  // The former session ends only after the new one is on the disk: a program that is killed in between still has a
  // session.
  void keep(const IdentityReply& reply) {
    std::string former = m_SignedIn.session;
    m_SignedIn = {reply.session, reply.user.value()};
    save();
    if (!former.empty()) (void)endSession(former);
  }
  // Takes the session by value: the callers don't wait for the end, and signOut() clears its own
  // copy right after the call.
  engine::Task<> endSession(std::string session) {
    try {
      IdentityQuestion question{.session = session};
      co_await m_Client.ask("signOut", question);
    } catch (const std::exception&) {  // the device has forgotten the session already, so a failure doesn't matter
    }
  }
  void save() { m_Client.m_PersistenceModule->Save(m_RecordName, m_SignedIn); }

  IdentityClient& m_Client;
  std::string m_RecordName;
  SignedInUser m_SignedIn;
};

// ---- The service

// Waits for the server's address. A program that needs no server never gets one, and has no accounts.
engine::Task<> IdentityClient::check() {
  // Asks for the address again and again, since the environment's url may be set later. It sends
  // nothing to the server.
  if (address().empty()) co_await engine::until([this] { return !address().empty(); });
}

std::string IdentityClient::address() const {
  // An own url wins. Otherwise an environment url "srv" gives "srv/identity", and ask("signIn")
  // posts to "srv/identity/signIn". If both are empty, the result is empty, which check() takes as
  // "not yet".
  return url.empty() && !m_Enviroment->url.empty() ? m_Enviroment->url + "/identity" : url;
}

// Creates the account on first use and returns the same one afterwards. The references stay valid
// while others are added, because a map doesn't move its elements.
IdentityInstance& IdentityClient::instance(std::string_view name) {
  auto known = m_Instances.find(name);
  if (known == m_Instances.end())
    known = m_Instances.emplace(name, std::make_unique<Instance>(*this, std::string(name))).first;
  return *known->second;
}

engine::Task<std::pair<std::string, Credential>> IdentityClient::platformUser(std::string providerId,
                                                                              std::string secret, std::string name) {
  IdentityQuestion question{.providerId = providerId, .secret = secret, .name = name};
  IdentityReply reply = co_await ask("platform", question);
  co_return std::pair(reply.userId, Credential{providerId, reply.code});
}

engine::Task<IdentityReply> IdentityClient::ask(std::string operation, IdentityQuestion question) {
  if (address().empty()) co_await check();
  HttpRequest request{.url = address() + "/" + operation,
                      .body = jsonText(question),
                      .headers = {"Content-Type: application/json"},
                      .timeOut = timeOut,
                      .certificate = m_Enviroment->certificateText()};
  HttpReply answer = co_await httpPost(std::move(request));
  // Only a 200 reply is read as JSON. A refusal by the service itself comes inside such a reply,
  // as an error other than 0.
  if (answer.status != 200) throw std::runtime_error("the identity service answers " + std::to_string(answer.status));
  IdentityReply reply;
  readJsonText(answer.body, reply);
  if (reply.error) throw IdentityError(reply.error, reply.message);
  co_return reply;
}

}  // namespace Corvane::Core
