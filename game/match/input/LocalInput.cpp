#include "game/match/input/LocalInput.h"

#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Game {

using engine::Vector2;

COMPONENT(LocalInput)

namespace {
constexpr int DASH_POLLS = 8;
constexpr float SHORTEST_AIM = 0.2f;  // inches

const Frame& frame(const FrameBase& base) { return static_cast<const Frame&>(base); }

// Degrees from up, counter-clockwise positive.
float signedAngle(Vector2 direction) {
  const float length = direction.length();
  if (length < 1e-15f) return 0;
  const float angle = engine::toDegrees(std::acos(std::clamp(direction.y / length, -1.0f, 1.0f)));
  return direction.x > 0 ? -angle : angle;
}

// The direction in which the player's hero looks. A hero who has only just spawned exists in the predicted frame only.
float facing(const Session& session, int localPlayer) {
  for (const FrameBase* base : {&session.predicted(), &session.verified()}) {
    const Frame& f = frame(*base);
    const EntityRef hero = f.Global().playerHolders[session.localSlot(localPlayer)].character;
    if (const auto* transform = f.get<Transform2D>(hero))
      return engine::toDegrees(float(transform->Rotation.raw) / 65536);
  }
  return 0;
}
}  // namespace

Vector2 LocalInput::onMap(Vector2 direction) const {
  return m_PlayerCamera && m_PlayerCamera->isRotated() ? -direction : direction;
}

void LocalInput::SetDash(bool validDirection, Vector2 direction) {
  m_Dashed = DASH_POLLS + 1;
  m_NeedPollDirection = !validDirection;
  m_DashDirection = onMap(direction);
}

bool LocalInput::SetShootVector(Vector2 direction) {
  m_Shooting = true;
  m_HaveShootAngle = direction.length() >= SHORTEST_AIM * engine::Screen::get().dpi;
  if (m_HaveShootAngle) m_ShootAngle = signedAngle(onMap(direction));
  return m_HaveShootAngle;
}

void LocalInput::SendAbilityCommand(int8_t abilityIndex, bool doAbility) {
  DoCommand(DoAbilityCommand{.doAbility = doAbility, .abilityIndex = abilityIndex});
}

void LocalInput::DoCommand(const Command& command) {
  Session* session = Session::Default();
  if (session && session->isRunning() && session->hasFrames())
    session->SendCommand(CommandFactories(frame(session->verified()).Config()).write(command));
}

uint32_t LocalInput::ConvertAngleToCode(float degrees) {
  return uint32_t(int((degrees < 0 ? degrees + 360 : degrees) * 512 / 360)) & 511;
}

PolledInput LocalInput::PollInput(int localPlayer) {
  uint32_t word = 0;
  const bool isMoving = m_MoveDirection.length() > 0;
  if (isMoving) word |= 1u << 31 | ConvertAngleToCode(signedAngle(m_MoveDirection));
  if (--m_Dashed >= 1) {
    const Session* session = Session::Default();
    const float angle = !m_NeedPollDirection              ? signedAngle(m_DashDirection)
                        : isMoving                        ? signedAngle(m_MoveDirection)
                        : session && session->hasFrames() ? facing(*session, localPlayer)
                                                          : 0;
    word |= 1u << 30 | ConvertAngleToCode(angle) << 9;
  }
  if (m_Shooting) word |= 1u << 29;
  if (m_Shooting && m_HaveShootAngle) word |= 1u << 28 | ConvertAngleToCode(m_ShootAngle) << 18;
  return {word};
}

}  // namespace QV::Game
