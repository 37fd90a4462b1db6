/*
 * Goes through the visible graphics of a window and names the labels whose text can't be read or
 * is too small. The area of each text is turned into pixels, cut by the masks above it and emptied
 * if the text is too faint. unreadableTexts also keeps the texts drawn so far: a later image
 * removes those that it covers, and a later label is checked against those that remain. Its result
 * therefore depends on the order of drawing.
 */
#include "framework/gui/TextCheck.h"

#include <sstream>

#include "engine/core/Device.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/pictures/Drawing.h"

namespace Corvane::Core {
using namespace engine;

namespace {
struct SeenText {
  const Label* label;
  Area area;  // in pixels
  std::string name() const {
    const Object& object = label->object();
    return object.parent()->name() + "/" + object.name() + " \"" + label->text() + "\"";
  }
};

// The corners are sorted again, because a negative scale or a half turn swaps them.
Area inPixels(const Object& object, const Area& own) {
  const Vector2 one = object.world().point({own.min.x, own.min.y, 0}).xy();
  const Vector2 other = object.world().point({own.max.x, own.max.y, 0}).xy();
  return {{std::min(one.x, other.x), std::min(one.y, other.y)}, {std::max(one.x, other.x), std::max(one.y, other.y)}};
}

constexpr float SLIP = 4;  // units by which a text may stick out without being noticed

// The first word that is longer than a line, even in the size that the text has shrunk to.
std::string brokenWord(const Label& label) {
  // Words are measured below at the full font size, so a text that shrank from 50 to 25 needs its
  // widths halved.
  const float width = label.area().size().x, scale = label.fittedSize() / label.size();
  constexpr float A_LINE = 1.2f;  // a line's height, as a multiple of the font size
  // At a fitted size of 40, a line is 48 high. A text without line breaks passes below 1.5 * 48 =
  // 72, while a wrapped one has 96.
  const auto wanted = float(1 + std::ranges::count(label.text(), '\n'));
  // If the text has no more lines than its line breaks ask for, nothing was wrapped, and so no word is broken.
  if (label.textArea().size().y < (wanted + 0.5f) * A_LINE * label.fittedSize()) return "";
  std::string word;
  for (std::istringstream words(label.text()); words >> word;) {
    for (size_t from = 0, hyphen; from < word.size(); from = hyphen) {
      // A line may also break after a hyphen, so each part ends just behind one, or at the word's
      // end if none is left: "re-use" gives "re-" and "use".
      hyphen = std::min(word.find('-', from), word.size() - 1) + 1;
      const std::string part = word.substr(from, hyphen - from);
      if (label.preferredSize(part, 0).x * scale > width + 0.02f) return part;
    }
  }
  return "";
}

void check(const SeenText& text, const std::vector<SeenText>& others, std::vector<std::string>& found) {
  const Object& object = text.label->object();
  // The areas compared below are in pixels, so the tolerance is scaled to them. The width check
  // comes before that scaling and uses plain units.
  const float slip = SLIP * object.scale().x;
  const Screen& device = Screen::get();
  const Area screen{{device.unsafe.left, device.unsafe.bottom},
                    {float(device.width) - device.unsafe.right, float(device.height) - device.unsafe.top}};
  if (text.label->textArea().size().x > text.label->area().size().x + 2 * SLIP)
    found.push_back(text.name() + " is too long for its place");
  else if (const std::string word = brokenWord(*text.label); !word.empty())
    found.push_back(text.name() + " breaks " + word);
  if (!text.label->isWhole()) found.push_back(text.name() + " is cut off");
  const Vector2 inside = (text.area & screen).size(), size = text.area.size();
  if (inside.x < size.x - slip || inside.y < size.y - slip) found.push_back(text.name() + " leaves the screen");
  for (const SeenText& other : others) {
    const Vector2 common = (text.area & other.area).size();
    // Both directions must overlap, so texts that merely stand side by side or touch at their
    // edges pass.
    if (common.x > 2 * slip && common.y > 2 * slip) found.push_back(text.name() + " lies over " + other.name());
  }
}
}  // namespace

Area seenArea(const Graphic& graphic, const Area& own, float least) {
  Area area = inPixels(graphic.object(), own);
  float alpha = graphic.alpha();
  // The walk starts at the graphic itself, so its own veils and mask count too. Opacities
  // multiply: 0.5 under a veil of 0.5 leaves 0.25.
  for (const Object* above = &graphic.object(); above; above = above->parent()) {
    for (auto& part : above->components())
      if (auto* veil = dynamic_cast<const Veil*>(part.get())) alpha *= veil->opacity();
    if (auto* mask = above->get<Mask>(); mask && mask->enabled()) {
      const Mask::Inset inset = mask->inset();
      area = area & inPixels(*above, {above->rect()->min() + Vector2{inset.left, inset.bottom},
                                      above->rect()->max() - Vector2{inset.right, inset.top}});
    }
  }
  return alpha < least ? Area{} : area;
}

std::vector<std::string> unreadableTexts(const Object& window) {
  std::vector<std::string> found;
  std::vector<SeenText> texts;                                     // texts that no graphic drawn so far covers
  for (auto* graphic : window.all<Graphic>(Search::ActiveOnly)) {  // in the order in which they are drawn
    const auto* label = dynamic_cast<const Label*>(graphic);
    if (!label) {
      const Area cover = dynamic_cast<const Image*>(graphic) ? seenArea(*graphic, graphic->area(), 0.9f) : Area{};
      std::erase_if(texts, [&](const SeenText& text) {
        const Vector2 hidden = (text.area & cover).size(), whole = text.area.size();
        // Take a text 200 wide and 40 high at scale 1. An image over 50 by 30 of it hides a part
        // and is named; over 190 by 30, it counts as covering the text entirely, which is no
        // fault.
        const bool isCut = hidden.x > SLIP * text.label->object().scale().x && hidden.y > whole.y / 2;
        if (isCut && hidden.x < whole.x * 0.9f)
          found.push_back(graphic->object().parent()->name() + "/" + graphic->object().name() + " hides a part of " +
                          text.name());
        return isCut;
      });
    } else if (!label->text().empty()) {
      const SeenText text{label, seenArea(*label, label->textArea(), 0.1f)};
      if (text.area.isEmpty()) continue;
      // Checked before it joins the list, so a text is never compared with itself and each pair
      // comes up once.
      check(text, texts, found);
      texts.push_back(text);
    }
  }
  return found;
}

std::vector<std::string> smallTexts(const Object& window) {
  constexpr float SMALLEST = 26;  // units of the canvas
  std::vector<std::string> found;
  for (auto* label : window.all<Label>(Search::ActiveOnly)) {
    const SeenText text{label, seenArea(*label, label->textArea(), 0.1f)};
    // Dividing by the window's scale turns the size back into canvas units, so the limit is the
    // same on every screen.
    const float size = label->fittedSize() * label->object().scale().x / window.scale().x;
    const bool isGrowing = size < 1;  // the text is still coming in, and will be larger
    if (!label->text().empty() && !text.area.isEmpty() && !isGrowing && size < SMALLEST - 0.5f)
      found.push_back(text.name() + " is only " + std::to_string(int(size)) + " large");
  }
  return found;
}

}  // namespace Corvane::Core
