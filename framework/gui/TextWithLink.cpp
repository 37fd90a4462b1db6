/*
 * Turns a tap on a label into an action for the link under the finger. Two names are published as
 * events for other parts of the program; the rest are looked up among the known pages, if there
 * are any, and then filtered by the static addressOf. Only what passes that filter is opened.
 */
#include "framework/gui/TextWithLink.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/interface/Label.h"
#include "framework/device/URLOpener.h"

namespace QV::Gui {

COMPONENT(ExternalWebLinks)
COMPONENT(TextWithLink)

std::string ExternalWebLinks::addressOf(const std::string& link) const {
  const std::pair<std::string_view, const std::string*> known[] = {
      {"privacy", &privacyPolicyUrl}, {"terms", &termsOfServiceUrl}, {"discord", &discordUrl},
      {"facebook", &facebookUrl},     {"instagram", &instagramUrl},  {"tiktok", &tiktokUrl},
      {"twitter", &twitterUrl}};
  for (const auto& [name, address] : known)
    if (link == name) return *address;
  return link;
}

void TextWithLink::onClick(const engine::Finger& finger) {
  auto& label = *get<engine::Label>();
  // The finger is in the space of the screen, so it is brought into the label's own space first.
  std::string link = label.linkAt(label.object().world().inverse().point(finger.position).xy());
  if (link == "support") return m_EventAggregator->Publish(SupportWanted{});
  if (link == "subscriptions") return m_EventAggregator->Publish(SubscriptionsWanted{});
  std::string address = addressOf(m_Links ? m_Links->addressOf(link) : link);
  if (!address.empty()) Corvane::Core::URLOpener::OpenUrl(address);
  else if (!link.empty()) engine::logWarning("the link " + link + " isn't opened");
}

std::string TextWithLink::addressOf(std::string link) {
  if (link.empty()) return "";
  // Without a dot, the link is a name that ExternalWebLinks doesn't know; with one, it is a page's address.
  if (link.find(':') == link.npos) return link.find('.') == link.npos ? "" : "https://" + link;
  // A link with a colon has to start with one of these; any other scheme gives an empty address,
  // which onClick only logs.
  for (std::string_view known : {"https://", "http://", "mailto:"})
    if (link.starts_with(known)) return link;
  return "";
}

}  // namespace QV::Gui
