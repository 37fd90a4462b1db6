#include "game/gui/hud/parts/ScriptedThumbs.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/core/Time.h"
#include "game/gui/hud/parts/DashButton.h"
#include "game/gui/hud/parts/GadgetButtonGui.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/parts/PlayerAbilityButtonGui.h"
#include "game/match/hub/Units.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/HeroMotion.h"

namespace QV::Gui {

using engine::TouchPhase;
using engine::Vector2;

COMPONENT(ScriptedThumbs)

static constexpr int TAP_PICTURES = 5;

template <class Part> static std::vector<Part*> allActive() {
  std::vector<Part*> parts;
  for (engine::Scene* scene : engine::Engine::current().scenes.all())
    for (Part* part : scene->all<Part>(engine::Search::ActiveOnly)) parts.push_back(part);
  return parts;
}

template <class Button> static std::optional<Vector2> placeOf(size_t number = 0) {
  const auto buttons = allActive<Button>();
  if (number >= buttons.size()) return {};
  return middleOf(buttons[number]->object());
}

static std::optional<Vector2> placeOf(std::string_view name) {
  for (engine::Scene* scene : engine::Engine::current().scenes.all())
    if (const engine::Object* object = scene->find(name, engine::Search::ActiveOnly)) return middleOf(*object);
  return {};
}

// The only component of this type in a match. `known` keeps it, as searching all scenes in each frame is slow.
template <class Part> static Part* theOnly(engine::Ref<Part>& known) {
  if (!known)
    for (Part* part : allActive<Part>()) known = part;
  return known;
}

// The only button that works while a lesson waits for it.
static std::optional<Vector2> allowedButton() {
  for (auto* button : allActive<PlayerInput::ButtonInGame>()) {
    const auto* group = button->object().get<engine::Group>();
    if (!group || group->isInteractable()) return middleOf(button->object());
  }
  return {};
}

static bool isGadget(const Script& script) {
  const auto* use = script.command ? std::get_if<DoAbilityCommand>(&*script.command) : nullptr;
  return use && use->abilityIndex < PlayerAbilityManager::GADGET_SLOTS;
}

// The thumb is lifted on its way from one button to another, but not while it pulls the stick or swipes.
void ScriptedThumbs::Thumb::touch(std::optional<Vector2> place, bool isDrawn) {
  if (at && (!place || (*place != *at && !isDrawn))) {
    engine::Input::touch(finger, TouchPhase::Ended, *at);
    at.reset();
  } else if (place) {
    engine::Input::touch(finger, at ? TouchPhase::Moved : TouchPhase::Began, *place);
    at = place;
  }
}

void ScriptedThumbs::onCreated() {
  engine::Engine::current().at(engine::Stage::Input).add(this, [this] {
    if (isActive()) play();
  });
}

void ScriptedThumbs::onDisabled() {
  m_Left.touch({});
  m_Right.touch({});
}

// The script decides anew only now and then, as people need time to see what has changed. Each tap that it decides on
// is made only once.
void ScriptedThumbs::think(Frame& f, PlayerRef player) {
  constexpr int REACTION = 15;  // ticks
  constexpr uint32_t DASH = 1u << 30;
  m_Script.command.reset();
  m_Script.input.inputCode &= ~DASH;
  // The script is asked at multiples of REACTION, as it does some things only at such ticks.
  if (f.Number / REACTION == m_Thought / REACTION) return;
  m_Script = playScript(f, player);
  m_Thought = f.Number;
}

// The place to tap on a window that waits for a tap to go on.
std::optional<Vector2> ScriptedThumbs::wayOn() {
  constexpr int EVERY = 6;  // frames
  if (!m_WayOn && ++m_Looked < EVERY) return {};
  m_Looked = 0;
  m_WayOn = placeOf("Continue");
  if (!m_WayOn) m_WayOn = placeOf("TapToContinueText");
  return m_WayOn;
}

void ScriptedThumbs::play() {
  const Session* session = Session::Default();
  if (!session || !session->hasFrames()) return onDisabled();
  if (const auto next = wayOn()) {
    m_Left.touch({});
    return m_Right.touch(m_Right.at ? std::nullopt : next);
  }
  Frame& f = static_cast<Frame&>(session->predicted());
  const bool isLesson = f.Config().gameType == GameType::Tutorial;
  if (isLesson) m_Script = playLesson(f, engine::Time::scale() > 0);
  else think(f, session->localSlot(0));
  Script script = m_Script;
  // The second tutorial battle hasn't shown the player any gadgets yet, so the script uses none.
  if (f.Config().gameType == GameType::Tutorial2 && isGadget(script)) script.command.reset();
  const HeroControl wish = HeroControl::fromInput(script.input.inputCode);
  std::optional<Vector2> way;
  if (wish.moving) {
    const Vec2 direction = rotate(Vec2::up(), wish.moveAngle);
    way = Vector2{Game::real(direction.x), Game::real(direction.y)};
    const auto* camera = theOnly(m_Camera);
    if (camera && camera->isRotated()) way = -*way;  // up on the screen is down on the map
  }
  const bool isPressing = wish.shooting || script.command || m_TapPictures > 0 || engine::Time::scale() == 0;
  if (thumbs > 1) {
    walk(m_Left, way);
    press(m_Right, script);
  } else {
    isPressing ? press(m_Right, script) : walk(m_Right, way);
  }
}

void ScriptedThumbs::walk(Thumb& thumb, std::optional<Vector2> way) {
  const auto& places = engine::Input::keyTouches();
  if (!places || !way) return thumb.touch({});
  const bool isOnStick = thumb.at && (*thumb.at - places->rest).length() <= places->reach * 1.01f;
  const auto* stick = theOnly(m_Stick);
  // If the stick stands elsewhere, the thumb is lifted. Its next touch brings the stick under the thumb.
  if (isOnStick && stick && !stick->standsAt(places->rest)) return thumb.touch({});
  thumb.touch(isOnStick ? places->rest + *way * places->reach : places->rest, isOnStick);
}

void ScriptedThumbs::press(Thumb& thumb, const Script& script) {
  constexpr double TO_READ = 1;                       // seconds
  const bool isStopped = engine::Time::scale() == 0;  // a lesson stops the match until the player does what it shows
  if (!isStopped) m_WentOnAt = engine::Time::unscaledNow();
  else if (engine::Time::unscaledNow() < m_WentOnAt + TO_READ) return thumb.touch({});
  const bool wantsDash = isStopped ? !allowedButton() : HeroControl::fromInput(script.input.inputCode).dash;
  // For heroes without a button to dash, a swipe does it.
  if (m_SwipePictures > 0 || (m_TapPictures == 0 && wantsDash && !placeOf<DashButton>())) {
    constexpr int SWIPE_PICTURES = 6;
    if (m_SwipePictures == 0) {
      m_SwipePictures = SWIPE_PICTURES;
      thumb.touch({});
    }
    const float part = 1 - float(--m_SwipePictures) / SWIPE_PICTURES;
    const Vector2 screen{float(engine::Screen::get().width), float(engine::Screen::get().height)};
    return thumb.touch(m_SwipePictures ? std::optional(screen * Vector2{0.5f, 0.5f - 0.3f * part}) : std::nullopt,
                       true);
  }
  if (m_TapPictures == 0) {
    m_Tapped = isStopped ? allowedButton() : buttonFor(script);
    if (m_Tapped) m_TapPictures = TAP_PICTURES;
  }
  if (m_TapPictures > 0) return thumb.touch(--m_TapPictures ? m_Tapped : std::nullopt);
  const auto* shoot = script.input.isShooting() ? theOnly(m_Shoot) : nullptr;
  thumb.touch(shoot && shoot->isActive() ? std::optional(middleOf(shoot->object())) : std::nullopt);
}

// The button for what the script wants, if a short tap does it.
std::optional<Vector2> ScriptedThumbs::buttonFor(const Script& script) const {
  if (HeroControl::fromInput(script.input.inputCode).dash) return placeOf<DashButton>();
  if (script.command && std::holds_alternative<EnterVehicleCommand>(*script.command)) return placeOf("EnterCar");
  const auto* use = script.command ? std::get_if<DoAbilityCommand>(&*script.command) : nullptr;
  if (!use) return {};
  if (use->abilityIndex == DoAbilityCommand::ABILITY) return placeOf<PlayerAbilityButtonGui>();
  if (use->abilityIndex == PlayerAbilityManager::CRAFTING) return placeOf("Craft");
  return placeOf<GadgetButtonGui>(size_t(use->abilityIndex));
}

}  // namespace QV::Gui
