#pragma once
// Handles every request that failed: tries it again, asks the player, or lets him log in anew. During a battle the
// player isn't disturbed: what needs his answer waits for the menu.

#include "framework/modules/Scene.h"

namespace Corvane::Core {
class LocalizationModule;
class ServerError;
struct BanServerResponse;
}  // namespace Corvane::Core
namespace QV::Server {
struct AutoRetryError;
}

namespace QV::Events {
// The game can't go on now. A dialog without a way out tells why.
struct UpdateDialogNeeded {
  bool isMaintenance;  // true: the servers are under maintenance; false: this version is too old
};
}  // namespace QV::Events

namespace QV::Meta {

// Knows whether a dialog would disturb the player now.
struct IErrorDialogs {
  virtual ~IErrorDialogs() = default;
  virtual bool canShowServerErrorDialog() const = 0;
  virtual bool canAutoRetryEddorDialog() const = 0;  // true if no dialog is open, whether or not a battle is running
  // Whether a login or a download of the player's data has succeeded since the game was started or resumed.
  virtual bool isSessionAnswered() const = 0;
};

class ServerErrorHandler : public Corvane::Core::GameManager {
 public:
  NEEDS(m_GameFlow, m_Localization)
  engine::Task<> InitAsync() override;

 private:
  using Error = engine::Ref<const Corvane::Core::ServerError>;
  void OnServerError(const Corvane::Core::ServerError& error);
  void tell(const Corvane::Core::ServerError& error);  // errors that need no answer
  void ask(const Corvane::Core::ServerError& error);

  void tellOfClan(std::string text, const char* button, Error waiting);

  engine::Task<> ProcessFatalError(Error error);
  engine::Task<> AutoRetry(Error error);
  engine::Task<> HandleServerErrorDuringGameplay(Error error);
  engine::Task<> ProcessBan(std::string playerId, std::string playerName);
  engine::Task<> ProcessMaintenance();
  void dialog(std::string title, std::string text, std::string button, std::function<void()> action,
              Error waiting = nullptr);

  engine::Ref<IErrorDialogs> m_GameFlow;
  engine::Ref<Corvane::Core::LocalizationModule> m_Localization;
};

}  // namespace QV::Meta
