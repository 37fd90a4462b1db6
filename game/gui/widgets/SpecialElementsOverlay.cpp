/*
 * Runs the tooltips and flying icons that lie over the menu's windows. add() rents an element from
 * the pool and lists it with the window that asked for it. An element that is done just sets
 * isComplete; onFrame() then returns it to the pool, as it does when the window closes or a touch
 * ends a tooltip. Once the list is empty, the overlay hides itself until the next add().
 */
#include "game/gui/widgets/SpecialElementsOverlay.h"

#include "engine/core/Input.h"
#include "engine/core/Random.h"
#include "framework/basics/TweenManager.h"

namespace QV::Gui {

COMPONENT(SpecialElementsOverlay)
COMPONENT(SpecialGuiElement)

class FlyingIconGui : public SpecialGuiElement {
 public:
  struct Look {
    const char *sprite, *color;
    int amountForMostIcons;
  };
  // The goal may still be moving, so the icon follows it.
  void fly(const Look& look, Vector3 start, const Object& goal, float delay) {
    // SCATTER is in the parent's units, so it is multiplied by the parent's scale before it is
    // added to a position on the screen.
    constexpr float SECONDS = 4 / 3.f, SCATTER = 100;
    auto& image = *get<Image>();
    image.setSprite(look.sprite);
    image.setColor(paletteColor(look.color)->withAlpha(0));
    const Vector3 at{Random::between(-SCATTER, SCATTER), Random::between(-SCATTER, SCATTER), 0};
    const Vector3 from = start + at * object().parent()->scale().x;
    object().setPosition(from);
    object().setLocalScale(Vector3::one() * Random::between(0.9f, 1.8f));
    // The goal may vanish during the flight, so it is held by a Ref and checked at each step;
    // without it the icon stays where it is and still fades out.
    auto move = [this, from, to = Ref(&goal)](float part) {
      if (to) object().setPosition(mix(from, to->position(), part));
    };
    // After its delay an icon fades in for 0.6 s, starts to fade out at about 1.07 s, and is gone
    // at 1.33 s, just as it arrives.
    m_Flight = Sequence(this)
                   .insert(delay, Tween::make(
                                      this, SECONDS, [] {}, move)
                                      .ease(Ease::InOutQuad))
                   .insert(delay, fadeTo(image, 1, 0.45f * SECONDS))
                   .insert(delay + 0.8f * SECONDS, fadeTo(image, 0, 0.2f * SECONDS))
                   .unscaled()
                   .onComplete([this] { isComplete = true; });
  }
  // The icon is used again, so an old flight must not go on to move it or set isComplete.
  void onDisabled() override { m_Flight.kill(); }

 private:
  Tween m_Flight;
};
COMPONENT(FlyingIconGui)

// A tooltip is as large as its text, and stays inside the window's sides.
class TooltipGui : public SpecialGuiElement {
 public:
  void onCreated() override {
    Screen::get().resized.add(this, [this] { isComplete = true; });  // what it points at has moved
  }
  // The order matters: fit() measures the texts that are set here, and place() needs the size that
  // fit() has chosen.
  void Initialize(const Area& target, const std::string& text, const TooltipSettings& settings) {
    constexpr float FADE = 0.3f;
    m_Pressed = settings.pressed;
    m_Title->setText(settings.title);
    m_Text->setText(text);
    m_Arrow->setActive(settings.isImportant);
    endsAtTouch = !settings.isImportant;
    m_IsStaying = settings.isImportant || settings.isAnswer;
    paint(settings.isImportant);
    fit(settings.isAside ? 420 : 640);
    place(target, settings);
    get<Group>()->setAlpha(0);
    m_Tweens.Add(fadeTo(*get<Group>(), 1, FADE).unscaled());
    if (m_IsStaying) return;
    // 50 letters stay for 50 * 0.06 + 0.6 = 3.6 seconds before the tooltip fades; the shortest
    // texts get 1 second, and very long ones 10.
    const float seconds = std::clamp(float(m_Text->characterCount()) * A_LETTER + 0.6f, 1.f, 10.f);
    auto leave = [this] { isComplete = true; };
    m_Tweens.Add(fadeTo(*get<Group>(), 0, FADE).delay(seconds).unscaled().onComplete(leave));
  }
  const std::string& text() const { return m_Text->text(); }
  // A tooltip that stays is hidden while a dialog lies over its window.
  void wait(bool isCovered) override {
    // A tooltip with a timer isn't hidden, because onDisabled() would kill the tween that ends it.
    if (!m_IsStaying || isCovered == !object().isActive()) return;
    object().setActive(!isCovered);
    // Hiding has killed the fade-in, perhaps halfway, so the tooltip has to be made opaque here.
    get<Group>()->setAlpha(1);
  }
  void press() {
    isComplete = true;
    if (m_Pressed) m_Pressed();
  }
  void onDisabled() override { m_Tweens.KillTweens(false); }
  FIELDS(m_Arrow, m_Title, m_Text)

 private:
  static constexpr float MARGIN = 24, CORNER = 55;  // units; the arrow stays CORNER away from the tooltip's ends
  static constexpr float A_LETTER = 0.06f;          // seconds to read it

  void paint(bool isLight) {
    for (Label* words : {m_Title.get(), m_Text.get()}) words->setColor(*paletteColor(isLight ? "ink" : "white"));
    for (Image* plate : {get<Image>(), m_Arrow->get<Image>()})
      plate->setColor(*paletteColor(isLight ? "white" : "panel"));
  }
  // The text is measured twice: first for the width it would like, then for its height at the
  // width it gets, where it may need more lines. A text 300 wide gives a width of 300 + 48 + 2 =
  // 350.
  void fit(float widest) {
    constexpr float NARROWEST = 160, TITLE = 56;
    const bool hasTitle = !m_Title->text().empty();
    const float longest = std::max(m_Text->preferredSize(m_Text->text(), widest).x, m_Title->preferredSize().x);
    const float width = std::clamp(longest + 2 * MARGIN + 2, NARROWEST, widest), head = MARGIN + (hasTitle ? TITLE : 0);
    const float height = m_Text->preferredSize(m_Text->text(), width - 2 * MARGIN).y;
    object().rect()->setSize({width, head + height + MARGIN});
    m_Title->object().setActive(hasTitle);
    m_Text->object().rect()->setOffsets({MARGIN, MARGIN}, {-MARGIN, -head});
  }
  void place(const Area& target, const TooltipSettings& settings) {
    // A target in the upper half of the screen gets its tooltip below. The pivot is then the
    // tooltip's top edge, so a tall one grows away from the target.
    const bool isBelow = settings.isBelow || target.middle().y > float(Screen::get().height) / 2;
    const float edge = isBelow ? 1 : 0, gap = (settings.isImportant ? 34 : 12) * object().parent()->scale().y;
    object().rect()->setPivot({0.5f, edge});
    m_Arrow->rect()->setAnchors({0.5f, edge}, {0.5f, edge});
    object().setPosition({target.middle().x, isBelow ? target.min.y - gap : target.max.y + gap, 0});
    // Read back after setPosition() to get the place in the parent's units, in which the limits
    // below are counted.
    const Vector3 at = object().localPosition();
    const float width = object().rect()->size().x, half = (object().parent()->rect()->size().x - width) / 2 - MARGIN;
    // An important tooltip moves towards the middle of the window, to leave the buttons at the sides free, but only so
    // far that its arrow still points at the target.
    const float reach = settings.isImportant ? width / 2 - CORNER : 0;
    // With an important tooltip 400 wide and a target at 600, reach is 145: the tooltip moves to
    // 455, and the arrow sits 145 right of its middle. Without reach it stays centred on the
    // target, unless the window's side pushes it back.
    const float wanted = settings.isAside ? at.x + reach : std::clamp(0.f, at.x - reach, at.x + reach);
    const float inside = std::clamp(wanted, -half, half);
    object().setLocalPosition({inside, at.y, 0});
    m_Arrow->rect()->setAnchoredPosition({at.x - inside, 0});
  }

  std::function<void()> m_Pressed;
  bool m_IsStaying = false;
  Ref<Object> m_Arrow;
  Ref<Label> m_Title, m_Text;
  TweenManager m_Tweens;
};
COMPONENT(TooltipGui)
OPERATION(TooltipGui, press)

// ---- The elements on the screen

template <class T> T& SpecialElementsOverlay::add(GUIWindow& invoker, const std::string& id) {
  if (!isOverlayShown()) ShowOverlay();
  SetAsCorrectSibling();
  T& shown = *Ref<T>(m_Pool->Rent<T>(&object()));
  // A rented element may still be marked from its last use, and onFrame() would take it away at
  // once.
  shown.isComplete = false;
  m_Elements.push_back({invoker, shown, id});
  return shown;
}

void SpecialElementsOverlay::onFrame() {
  constexpr double DOUBLE_TAP = 0.4;  // seconds; the second tap on a "?" doesn't close what the first one has opened
  const bool isTouched = std::any_of(engine::Input::touches().begin(), engine::Input::touches().end(),
                                     [](const Touch& touch) { return touch.phase == TouchPhase::Began; });
  std::erase_if(m_Elements, [&](const Element& element) {
    const bool isLeft = !element.invoker || !element.invoker->isActive();
    const bool isClosed = isTouched && element.shown->endsAtTouch && Time::unscaledNow() >= element.cameAt + DOUBLE_TAP;
    const bool isOver = isLeft || element.shown->isComplete || isClosed;
    if (isClosed) m_Closed = {element.id, Time::unscaledNow()};
    if (isOver) m_Pool->Return(element.shown);
    return isOver;
  });
  // This has to come after the erasing above, which has dropped the elements whose window is gone.
  for (const Element& element : m_Elements) element.shown->wait(isCovered(*element.invoker));
  if (m_Elements.empty() && !isBusy()) HideOverlay();
}

// Whether a dialog other than the window itself lies over it.
bool SpecialElementsOverlay::isCovered(const GUIWindow& window) const {
  // Only the topmost dialog counts. A window inside it isn't covered; one that stands in no dialog
  // is covered by whichever is open.
  const auto& dialogs = m_GuiModule->visibleDialogs;
  return !dialogs.empty() && dialogs.back() && window.object().above<GUIDialog>() != dialogs.back();
}

void SpecialElementsOverlay::onDisabled() {
  for (const Element& element : m_Elements)
    if (m_Pool && element.shown) m_Pool->Return(element.shown);
  m_Elements.clear();
  GUIOverlay::onDisabled();
}

void SpecialElementsOverlay::ShowFlyingIcon(GUIWindow& invoker, Vector3 start, const Object& goal, int amount,
                                            FlyingIcon type) {
  // In the order of FlyingIcon, whose value is the index: a new kind needs its row at the same
  // place.
  static constexpr FlyingIconGui::Look LOOKS[] = {
      {"xp", "white", 300}, {"cube", "reward", 25}, {"xp", "white", 300}, {"trophy", "action", 40}};
  constexpr int LEAST = 4, MOST = 14;
  constexpr float EVERY = 1 / 15.f;
  const auto& look = LOOKS[size_t(type)];
  // For xp, 300 / 14 = 21 in whole numbers, so 120 xp send 120 / 21 = 5 icons, and 10 xp still
  // send 4.
  const int count = std::clamp(amount / std::max(1, look.amountForMostIcons / MOST), LEAST, MOST);
  for (int i = 0; i < count; i++) add<FlyingIconGui>(invoker).fly(look, start, goal, float(i) * EVERY);
}

void SpecialElementsOverlay::ShowTooltip(const Object& target, const std::string& text,
                                         const TooltipSettings& settings) {
  const auto corners = target.rect()->worldCorners();
  if (auto* window = target.above<GUIWindow>())
    ShowTooltip(*window, {corners[0].xy(), corners[2].xy()}, text, settings);
}

void SpecialElementsOverlay::ShowTooltip(GUIWindow& invoker, const Area& target, const std::string& text,
                                         const TooltipSettings& settings) {
  // Counted from the touch that closed the tooltip in onFrame(); a button that answers later than
  // this opens it again.
  constexpr double A_PRESS = 0.5;  // seconds
  const std::string& id = settings.id.empty() ? text : settings.id;
  // A press on the button that opened a tooltip closes it: the same press doesn't open it anew.
  if (settings.isAnswer && id == m_Closed.id && Time::unscaledNow() < m_Closed.at + A_PRESS) return;
  const auto known = std::ranges::find(m_Elements, id, &Element::id);
  // The list holds flying icons as well, for which the cast gives null.
  const auto* shown = known == m_Elements.end() ? nullptr : dynamic_cast<TooltipGui*>(known->shown.get());
  if (shown && shown->text() == text) return;
  if (shown) {  // the same tooltip, but in another language or with newer numbers
    m_Pool->Return(known->shown);
    m_Elements.erase(known);
  }
  // A touch so soon after another one has closed nothing in onFrame(): two tooltips would lie over each other.
  if (!settings.isImportant)
    for (const Element& element : m_Elements) element.shown->isComplete |= element.shown->endsAtTouch;
  // Added after the loop above, which would otherwise mark the new tooltip, too.
  add<TooltipGui>(invoker, id).Initialize(target, text, settings);
}

// A tooltip shown without an id is found by its text. Flying icons have an empty id, so an empty
// tipId must match nothing.
void SpecialElementsOverlay::TryHideTooltip(std::string_view tipId) {
  for (const Element& element : m_Elements)
    if (!tipId.empty() && element.id == tipId) element.shown->isComplete = true;
}

}  // namespace QV::Gui
