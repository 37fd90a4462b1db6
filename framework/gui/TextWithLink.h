#pragma once
#include "engine/core/Event.h"
#include "engine/interface/Pointer.h"
#include "framework/gui/GUIElement.h"

namespace QV::Gui {

// The player asks for the support desk.
struct SupportWanted {};

// Opens the links of its label: "Read <link=example.org>this</link>". Only pages and mail addresses open, and what
// other players wrote has no links: their labels say hasTags=no.
class TextWithLink : public Corvane::Core::GUIElement, public engine::PressTarget {
 public:
  void onClick(const engine::Finger& finger) override;
  static std::string addressOf(std::string link);  // empty: it isn't to be opened
};

}  // namespace QV::Gui
