#pragma once
#include "engine/core/Event.h"
#include "engine/interface/Pointer.h"
#include "framework/gui/GUIElement.h"

namespace QV::Gui {

// An event: the player asks for the support desk.
struct SupportWanted {};
// An event: the player wants to see his subscriptions, and perhaps to end one.
struct SubscriptionsWanted {};

// The product's pages, by the names under which texts link to them: <link=privacy>
class ExternalWebLinks : public engine::Component {
 public:
  std::string privacyPolicyUrl, termsOfServiceUrl;
  std::string discordUrl, facebookUrl, instagramUrl, tiktokUrl, twitterUrl;  // pages where players meet; empty: none
  std::string helpUrl;  // empty: players reach the support only by mail
  FIELDS(privacyPolicyUrl, termsOfServiceUrl, discordUrl, facebookUrl, instagramUrl, tiktokUrl, twitterUrl, helpUrl)
  // Turns a name such as "privacy" into the address of that page. Any other link is returned unchanged.
  std::string addressOf(const std::string& link) const;
};

// Opens the links of its label: "Read <link=example.org>this</link>". Only web pages and mail addresses can be opened.
// Labels with texts of other players say hasTags=no, so these texts have no links.
class TextWithLink : public Corvane::Core::GUIElement, public engine::PressTarget {
 public:
  NEEDS(m_Links)
  void onClick(const engine::Finger& finger) override;
  static std::string addressOf(std::string link);  // empty: the link mustn't be opened

 private:
  engine::OptionalRef<ExternalWebLinks> m_Links;
};

}  // namespace QV::Gui
