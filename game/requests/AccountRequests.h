/*
 * Builds requests whose constructors put what the server needs into postData. Actions have a reply
 * type and can react to success, while commands derive from ServerCommand and can be handed to
 * BufferAction, as RateUsManager does. The login request also changes its form later, in
 * onFormReady.
 */
#pragma once
// Requests about the account, the device and the session.

#include "framework/server/LoginActions.h"

namespace QV::Server {
using namespace Corvane::Core;

class QvRegisterOrLoginAction : public RegisterOrLoginServerAction {
 public:
  QvRegisterOrLoginAction(const std::string& password, const std::string& firebaseToken, const std::string& firebaseId,
                          const std::string& registerLanguage, std::string configVariant)
      : RegisterOrLoginServerAction(password, firebaseToken, registerLanguage),
        m_ForcedVariant(std::move(configVariant)) {
    postData.set("firebaseId", firebaseId);
  }
  // Each request names the variant of the loaded tables; this one names the variant that a new player shall get.
  void onFormReady(TextMap& form) override { form.set("variant", m_ForcedVariant); }

 private:
  // Kept in the object because onFormReady runs after the constructor has returned.
  std::string m_ForcedVariant;
};

class StatusRefreshAction : public DataChangeServerAction<DatabaseResultObject> {
 public:
  StatusRefreshAction() : DataChangeServerAction("statusrefresh") {}
};

class SessionReportServerAction : public DataChangeServerAction<DatabaseResultObject> {
 public:
  explicit SessionReportServerAction(int menuSeconds) : DataChangeServerAction("sessionEnd") {
    // The requests beforebattle and battleresult send seconds in this same field, so a change of
    // its unit concerns all three.
    postData.set("menu_time_add", menuSeconds);
  }

 protected:
  void OnSuccess() override;
};

struct RegisterPushCommand : ServerCommand {
  explicit RegisterPushCommand(const std::string& deviceToken) : ServerCommand("registerPush") {
    postData.set("push-token", deviceToken);
  }
};
struct RateUsResultCommand : ServerCommand {
  // RateUsManager passes true only for Rate; Cancel and Deny both arrive as false.
  explicit RateUsResultCommand(bool done) : ServerCommand("rateusshown") { postData.set("done", done); }
};
struct TutorialFinishedCommand : ServerCommand {
  explicit TutorialFinishedCommand(const std::string& tutorialId, const TextMap& extra = {})
      : ServerCommand("tutorialfinished") {
    postData.set("tutorialId", tutorialId);
    // The extra values become fields beside tutorialId, not a nested object. Without any, only the
    // id is sent.
    for (const auto& [name, value] : extra) postData.set(name, value);
  }
};

}  // namespace QV::Server
