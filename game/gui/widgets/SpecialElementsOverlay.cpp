#include "game/gui/widgets/SpecialElementsOverlay.h"

#include "engine/core/Input.h"
#include "engine/core/Random.h"

namespace QV::Gui {

COMPONENT(SpecialElementsOverlay)

Object& SpecialElementsOverlay::add(GUIWindow& invoker, Object& example, const std::string& id) {
  if (!isOverlayShown()) ShowOverlay();
  SetAsCorrectSibling();
  Object& object = example.copy(&this->object());
  m_Elements.push_back({invoker, object, id});
  object.setActive(true);
  return object;
}

void SpecialElementsOverlay::onFrame() {
  bool isTouched = std::any_of(Input::touches().begin(), Input::touches().end(),
                               [](const Touch& touch) { return touch.phase == TouchPhase::Began; });
  for (Element& element : m_Elements)
    if (element.object && (!element.invoker || !element.invoker->isActive() || (isTouched && element.endsAtTouch)))
      element.object->destroy();
  std::erase_if(m_Elements, [](const Element& element) { return !element.object; });
  if (m_Elements.empty() && !isBusy()) HideOverlay();
}

void SpecialElementsOverlay::onDisabled() {
  for (Element& element : m_Elements)
    if (element.object) element.object->destroy();
  m_Elements.clear();
  GUIOverlay::onDisabled();
}

// ---- Icons

void SpecialElementsOverlay::ShowFlyingIcon(GUIWindow& invoker, Vector3 start, Vector3 end, int amount,
                                            FlyingIcon type) {
  struct Look {
    const char *sprite, *color;
    int shower;  // the amount for which the most icons fly
  };
  static constexpr Look LOOKS[] = {
      {"xp", "white", 300}, {"cube", "reward", 25}, {"xp", "white", 300}, {"trophy", "action", 40}};
  constexpr int LEAST = 4, MOST = 14;
  constexpr float SECONDS = 4 / 3.f, EVERY = 1 / 15.f, SCATTER = 100;
  const Look& look = LOOKS[size_t(type)];
  int count = std::clamp(amount / std::max(1, look.shower / MOST), LEAST, MOST);
  float unit = object().scale().x;
  for (int i = 0; i < count; i++) {
    Object& icon = add(invoker, *m_Icon);
    auto& image = *icon.get<Image>();
    image.setSprite(look.sprite);
    image.setColor(paletteColor(look.color)->withAlpha(0));
    Vector3 at{Random::between(-SCATTER, SCATTER), Random::between(-SCATTER, SCATTER), 0};
    icon.setPosition(start + at * unit);
    icon.setLocalScale(Vector3::one() * Random::between(0.9f, 1.8f));
    Sequence(&icon)
        .insert(float(i) * EVERY, moveTo(icon, end, SECONDS).ease(Ease::InOutQuad))
        .insert(float(i) * EVERY, fadeTo(image, 1, 0.45f * SECONDS))
        .insert(float(i) * EVERY + 0.8f * SECONDS, fadeTo(image, 0, 0.2f * SECONDS))
        .unscaled()
        .onComplete([&icon] { icon.destroy(); });
  }
}

// ---- Hints

void SpecialElementsOverlay::ShowTooltip(GUIWindow& invoker, Vector3 position, const std::string& text,
                                         const TooltipSettings& settings, const std::string& tipId) {
  auto isShown = [&](const Element& element) { return element.id == tipId && element.object; };
  if (!tipId.empty() && std::any_of(m_Elements.begin(), m_Elements.end(), isShown)) return;
  constexpr float FADE = 0.3f, MARGIN = 24, A_LETTER = 0.06f;
  Object& tip = add(invoker, *m_Tooltip, tipId);
  auto& label = *tip.find("Text")->get<Label>();
  label.setText(text);
  if (settings.isImportant) {
    label.setColor(*paletteColor("ink"));
    for (Image* plate : {tip.get<Image>(), tip.find("Arrow")->get<Image>()}) plate->setColor(*paletteColor("white"));
  }
  constexpr float WIDEST = 640;
  Vector2 size = tip.rect()->size();
  size.x = std::clamp(label.preferredSize(text, WIDEST).x + 2 * MARGIN + 2, size.x, WIDEST);
  size.y = label.preferredSize(text, size.x - 2 * MARGIN).y + 2 * MARGIN;
  tip.rect()->setSize(size);
  tip.rect()->setPivot({0.5f, settings.isBelow ? 1.f : 0.f});
  tip.find("Arrow")->setActive(settings.isImportant);
  if (settings.isBelow) tip.find("Arrow")->rect()->setAnchors({0.5f, 1}, {0.5f, 1});
  tip.setPosition(position + Vector3{settings.offset.x, settings.offset.y, 0} * object().scale().x);

  // Inside the window's sides
  float half = object().rect()->size().x / 2 - size.x / 2 - MARGIN, x = tip.localPosition().x;
  tip.setLocalPosition({std::clamp(x, -half, half), tip.localPosition().y, 0});
  tip.find("Arrow")->rect()->setAnchoredPosition({x - tip.localPosition().x, 0});

  auto& group = *tip.get<Group>();
  group.setAlpha(0);
  fadeTo(group, 1, FADE).unscaled();
  if (settings.isImportant) return (void)tip.get<Button>()->clicked.add(this, [&tip] { tip.destroy(); });
  m_Elements.back().endsAtTouch = true;
  float seconds = std::clamp(float(label.characterCount()) * A_LETTER + 0.6f, 1.f, 10.f);
  delayedCall(&tip, seconds, [&tip] { tip.destroy(); }).unscaled();
}

void SpecialElementsOverlay::TryHideTooltip(std::string_view tipId) {
  for (Element& element : m_Elements)
    if (element.object && element.id == tipId) return element.object->destroy();
}

}  // namespace QV::Gui
