#include "framework/accounts/Authentication.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"

namespace QV::Gui {

// Signs the player in to a game platform, or out again. A platform that this build doesn't offer has no button.
class BaseLogInOutButton : public GUIElement {
 public:
  void Construct(Authentication& authentication) {
    for (ILoginProvider* provider : authentication.loginProviders())
      if (provider->providerId() == providerId()) m_LoginProvider = provider;
    if (!m_LoginProvider) object().setActive(false);
  }
  void FirstInitialize() override {
    get<Button>()->clicked.add(this, [this] { (void)logInOrOut(); });
  }
  void Initialize() override { SetByProvider(); }
  void ConnectEvents() override {
    if (m_LoginProvider) hear(m_LoginProvider->Logged, [this](const std::string&) { SetByProvider(); });
  }

 protected:
  virtual std::string providerId() const = 0;    // as the identity service calls the platform
  virtual std::string platformName() const = 0;  // the id of a text

 private:
  // A player who has signed out here may still be signed in to the platform itself. He counts as signed out.
  bool isSignedIn() const {
    return m_LoginProvider && m_LoginProvider->isLogged() && m_LoginProvider->isAuthenticated();
  }
  void SetByProvider() { isSignedIn() ? SetToLoggedIn() : SetToNotLoggedIn(); }
  void SetToLoggedIn() { get<Label>()->setText(translated("ID_SignOutOfX", translated(platformName()))); }
  void SetToNotLoggedIn() { get<Label>()->setText(translated("ID_SignInWithX", translated(platformName()))); }

  Task<> logInOrOut() {
    if (isSignedIn()) {
      m_LoginProvider->Logout();
      SetToNotLoggedIn();
      co_return;
    }
    {
      auto wait = Wait();
      bool isLogged = co_await m_LoginProvider->LoginAsync();
      if (!isLogged)
        m_EventAggregator->Publish(GenericDialogData::CreateDialog("ID_Error", "ID_Failed_SignIn", "ID_Ok", nullptr,
                                                                   true, Graphic::ColorPreset::get().lightRed));
    }
    SetByProvider();
  }

  Ref<ILoginProvider> m_LoginProvider;
};

struct FacebookButtonLogInOut : BaseLogInOutButton {
  std::string providerId() const override { return FirebaseAccount::FACEBOOK_ID; }
  std::string platformName() const override { return "ID_Facebook"; }
};
struct GPGSButtonLogInOut : BaseLogInOutButton {
  std::string providerId() const override { return FirebaseAccount::GPGS_ID; }
  std::string platformName() const override { return "ID_GooglePlay"; }
};
struct SIWAButtonLogInOut : BaseLogInOutButton {
  std::string providerId() const override { return "apple.com"; }
  std::string platformName() const override { return "ID_Apple"; }
};
COMPONENT(BaseLogInOutButton)
COMPONENT(FacebookButtonLogInOut)
COMPONENT(GPGSButtonLogInOut)
COMPONENT(SIWAButtonLogInOut)

}  // namespace QV::Gui
