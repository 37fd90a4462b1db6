#include "framework/device/PlayerInput.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Rect.h"
#include "engine/core/Time.h"
#include "engine/interface/Group.h"

namespace Corvane::Core::PlayerInput {

COMPONENT(InputComponent)
COMPONENT(ButtonInGame)
COMPONENT(BasicSwiper)
COMPONENT(InputBlockArea)

using engine::TouchPhase;
using engine::Vector2;

// In seconds: the most that one frame adds to the time that a finger is held down. In a long frame, the finger may have
// been lifted early.
static constexpr float LONGEST_FRAME = 0.1f;

// ---- The chain

PlayerInput::PlayerInput() {
  engine::Engine::current().at(engine::Stage::Touch).add(this, [this] { processTouches(); });
}

PlayerInput::Node PlayerInput::Register(IInputIteractable& toRegister) {
  auto place = std::find_if(m_Registered.begin(), m_Registered.end(),
                            [&](const Node& other) { return (*other)->tapPriority() >= toRegister.tapPriority(); });
  return *m_Registered.insert(place, std::make_shared<IInputIteractable*>(&toRegister));
}

void PlayerInput::Unregister(Node& node) {
  if (!node) return;
  *node = nullptr;
  std::erase(m_Registered, node);
  node = nullptr;
}

void PlayerInput::Disable() {
  if (++m_DisableCounret != 1) return;
  for (const Node& node : std::vector(m_Registered))
    if (*node) (*node)->ProcessorDisabled();
}

void PlayerInput::processTouches() {
  if (m_DisableCounret > 0) return;
  for (const engine::Touch& touch : engine::Input::touches()) {
    bool isForce = touch.maximumPressure > 1 && touch.pressure >= 0.75f * touch.maximumPressure;
    m_TotalTapCount += touch.phase == TouchPhase::Began;
    for (const Node& node : std::vector(m_Registered))  // a handler that takes a touch may change the chain
      if (*node && (*node)->ProcessClick(touch.phase, touch.position, touch.finger, isForce)) break;
  }
  for (const Node& node : std::vector(m_Registered))
    if (*node) (*node)->AllClickProcessed();
}

void InputComponent::onEnabled() {
  if (!m_MyNode && m_Input) m_MyNode = m_Input->Register(*this);
}

void InputComponent::onDisabled() {
  if (m_Input) m_Input->Unregister(m_MyNode);
}

// ---- Buttons

float ButtonInGame::holdTime() const { return m_InTap ? m_Held : 0; }

static bool isInside(const engine::Rect* rect, Vector2 position) { return rect && rect->contains(position); }

bool ButtonInGame::ProcessClick(TouchPhase phase, Vector2 position, int id, bool) {
  bool isOver = isInside(m_ButtonTransform ? m_ButtonTransform.get() : object().rect(), position);
  if (!m_InTap) {
    const bool isAwaited = phase < TouchPhase::Ended && (m_AwaitsFirst || id == m_LostFinger);
    if ((phase != TouchPhase::Began && !isAwaited) || !engine::Group::isUsable(object())) return false;
    if (id == m_LostFinger) m_LostFinger = -1;
    m_IsAsked = true;
    if (!isOver) return false;
    m_TapIndex = id;
    m_InTap = m_TapThisFrame = true;
    m_Held = 0;
    ButtonPressed();
    return true;
  }
  if (id != m_TapIndex) return false;
  m_IsAsked = true;
  m_Held += std::min(engine::Time::delta(), LONGEST_FRAME);
  if (!isOver) {
    m_TapThisFrame = false;  // so the button is released at the end of the frame
    ButtonLeft();
    return true;
  }
  bool isHeld = phase == TouchPhase::Moved || phase == TouchPhase::Stationary;
  bool isValid = !m_IsTimeLimited || holdTime() <= HOLD_RELEASE_MAX;
  m_TapThisFrame = isHeld && isValid;
  if (phase == TouchPhase::Ended) Clicked(holdTime());
  return true;
}

void ButtonInGame::AllClickProcessed() {
  if (std::exchange(m_IsAsked, false)) m_AwaitsFirst = false;
  else if (m_InTap && m_TakesWaiting) m_LostFinger = m_TapIndex;
  if (m_InTap && !m_TapThisFrame) leave();
  m_TapThisFrame = false;
}

void ButtonInGame::leave() {
  m_InTap = false;
  ButtonLeft();
}

void ButtonInGame::onEnabled() {
  InputComponent::onEnabled();
  m_AwaitsFirst = m_TakesWaiting;
}

void ButtonInGame::onDisabled() {
  InputComponent::onDisabled();
  if (m_InTap) leave();
}

bool InputBlockArea::ProcessClick(TouchPhase, Vector2 position, int, bool) {
  return !m_Area || isInside(m_Area, position);
}

VirtualButtonInGame::VirtualButtonInGame(PlayerInput& playerInput, int priority)
    : m_Input(&playerInput), m_Priority(priority) {
  m_RegisteredNode = playerInput.Register(*this);
}

void VirtualButtonInGame::Dispose() {
  if (m_Input) m_Input->Unregister(m_RegisteredNode);
  ButtonPressed.clear();
}

bool VirtualButtonInGame::ProcessClick(TouchPhase phase, Vector2, int, bool) {
  if (m_Enabled && phase == TouchPhase::Began) ButtonPressed();
  return m_Enabled;
}

// ---- Swipes

bool BasicSwiper::ProcessClick(TouchPhase phase, Vector2 position, int id, bool) {
  if (!m_InSwipe) {
    if (phase != TouchPhase::Began || !StartInArea(position)) return false;
    m_InSwipe = m_InThisFrame = true;
    m_TapPosition = position;
    m_Id = id;
    m_SwipeTime = 0;
    return false;
  }
  if (id != m_Id || phase == TouchPhase::Canceled) return false;
  m_SwipeTime += std::min(engine::Time::unscaledDelta(), LONGEST_FRAME);
  Vector2 delta = position - m_TapPosition;
  bool isEnding = phase == TouchPhase::Ended;
  if (DetectSwipe(delta, isEnding)) {
    m_InSwipe = false;
    Swiped(normalized ? engine::normalized(delta) : delta);
    return true;
  }
  if (!isEnding && (mayTakeTime || m_SwipeTime < timeTreshold)) m_InThisFrame = true;
  return false;
}

bool BasicSwiper::DetectSwipe(Vector2 dist, bool endNow) {
  if (!endNow && !dashInTouch) return false;
  float limit = engine::Screen::get().dpi * (endNow ? distTreshold : 1);
  return dist.squaredLength() > limit * limit;
}

void BasicSwiper::AllClickProcessed() {
  if (!m_InThisFrame) m_InSwipe = false;
  m_InThisFrame = false;
}

void BasicSwiper::onDisabled() {
  InputComponent::onDisabled();
  m_InSwipe = false;
}

}  // namespace Corvane::Core::PlayerInput
