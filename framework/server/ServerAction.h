#pragma once
// What the client asks of the game server. An action is sent, and answered by a reply of its own class:
//
//   auto pick = std::make_shared<PickHeroServerAction>("Leon");
//   co_await m_ServerModule->LoadRequest(pick);
//   if (pick->isSuccess()) show(pick->serverResult->heroes);
//
// A command needs no answer: it travels with one of the next actions (RequestBuffer.h). Whoever wants to know of all
// actions of a class subscribes to that class on the event bus.

#include "framework/content/config/Json.h"
#include "framework/events/EventAggregator.h"
#include "framework/server/DatabaseResult.h"
#include "framework/server/TextMap.h"

namespace Corvane::Core {

class RequestBuffer;
class ServerError;

class ServerActionData : public PolymorphicEvent {
 public:
  const std::string& id() const { return m_Id; }  // the last piece of the address
  TextMap postData;          // its own fields; those that all requests have are added when it is sent
  std::string fileToUpload;  // sent instead of the form

 protected:
  explicit ServerActionData(std::string id) : m_Id(std::move(id)) {}
  std::string m_Id;
};

class ServerCommand : public ServerActionData {
 protected:
  using ServerActionData::ServerActionData;
};

class ServerAction : public ServerActionData {
 public:
  bool isSuccess() const { return !error; }
  std::shared_ptr<const ServerError> error;

  virtual bool sendBuffer() const { return true; }                       // whether RequestBuffer adds its commands
  virtual bool isSilent() const { return false; }                        // true: if it fails, no dialog offers a retry
  virtual const DatabaseResultObject* dataBaseResultObject() const = 0;  // none until there is a reply
  virtual void onFormReady(TextMap&) {}                                  // may change the form before it is sent

  void OnResponse(const std::string& response);
  void SendBuffers(RequestBuffer& buffer, TextMap& form);
  void CheckSentBuffers(RequestBuffer& buffer);
  std::vector<std::string> sentBuffersIds;
  std::string uid;  // the server does a request only once, however often it comes with the same uid

 protected:
  using ServerActionData::ServerActionData;
  virtual void OnSuccess() {}
  virtual void readResult(const std::string& response) = 0;  // throws if the text is no reply
  virtual void forgetResult() = 0;
  void logResult() const;
};

template <class TResult> class ServerActionOf : public ServerAction {
 public:
  const DatabaseResultObject* dataBaseResultObject() const override { return serverResult ? &*serverResult : nullptr; }
  std::optional<TResult> serverResult;

 protected:
  using ServerAction::ServerAction;
  void readResult(const std::string& response) override { readJsonText(response, serverResult.emplace()); }
  void forgetResult() override { serverResult.reset(); }
};

class SaveDataServerAction : public ServerActionOf<DatabaseResultObject> {
 public:
  SaveDataServerAction(const std::string& token, const TextMap& data) : ServerActionOf("saveplayerdata") {
    postData.set("token", token);
    for (const auto& [name, value] : data) postData.set(name, value);
  }

 protected:
  void OnSuccess() override { logResult(); }
};

class TestServerAction : public ServerActionOf<DatabaseResultObject> {
 public:
  TestServerAction() : ServerActionOf("healthcheck") { postData.set("exampleKey", "exampleValue"); }

 protected:
  void OnSuccess() override { logResult(); }
};

}  // namespace Corvane::Core

namespace QV::Server {

// Requests that change the player's data on the server.
struct IDataChangeServerAction {
  virtual ~IDataChangeServerAction() = default;
  virtual bool isChangeDone() const = 0;
};
template <class TResult> class DataChangeServerAction : public Corvane::Core::ServerActionOf<TResult>,
                                                        public IDataChangeServerAction {
 public:
  bool isChangeDone() const override { return true; }

 protected:
  using Corvane::Core::ServerActionOf<TResult>::ServerActionOf;
};

}  // namespace QV::Server
