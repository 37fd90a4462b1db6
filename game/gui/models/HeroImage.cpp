/*
 * Dresses the figures of a small stage as heroes, one for each place. A place keeps the look that
 * is wanted apart from the look that is worn, so dress() can tell a new hero from a new weapon and
 * change no more than it must. Looks may be set before the stage exists: onEnabled() finds the
 * figures and dresses them then. A new hero is fitted in height, the camera is widened by
 * fitSides(), and he may run in; a new weapon waits for the animator to call arm(). Drags turn the
 * first hero, and a quick one is reported as a fling.
 */
#include "game/gui/models/HeroImage.h"

#include "engine/core/Device.h"
#include "engine/core/Random.h"
#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "framework/gui/ColoredParticles.h"
#include "framework/gui/Touch.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/models/Blink.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

COMPONENT(HeroImage)

// A hero who is taller than this, with his hat, is made smaller to fit on the stage.
static constexpr float HIGHEST = 2.2f;

// Leaves skin and colour alone, so that dress() sees the same hero and plays the swap of weapons.
void HeroLook::take(const WeaponConcreteTier& gun) {
  weapon = gun.skinName;
  isDual = gun.type.isDual();
  weaponType = float(gun.type.weaponType);
}
HeroLook HeroLook::of(const Meta::LegendBase& hero, const WeaponConcreteTier& weapon) {
  HeroLook look;
  look.skin = hero.skinName();
  look.take(weapon);
  look.color = RaritiesGui::GetUiColor(int(hero.rarity()));
  return look;
}
HeroLook HeroLook::of(const Meta::PlayerLegend& hero) { return of(hero, hero.usedWeapon()); }

HeroImage::Place& HeroImage::place(int index) {
  // Places are made on demand, even before there are figures. Growing may move them all, so a
  // reference is good only until a higher index is asked for.
  if (size_t(index) >= m_Places.size()) m_Places.resize(size_t(index) + 1);
  return m_Places[size_t(index)];
}

void HeroImage::show(const HeroLook& hero, int index) {
  place(index).look = hero;
  if (world() && isActive()) dress(place(index));
}

void HeroImage::clear(int index) {
  place(index).look.reset();
  // Forgotten as well, so that the same hero counts as new when he is shown again, and his figure
  // is switched on.
  place(index).dressed.reset();
  place(index).run.kill();  // otherwise a hero who still waits for his turn would come
  if (!place(index).figure) return;
  place(index).figure->object().setActive(false);
  fitSides();
}

void HeroImage::feel(int index, float mood) {
  // Kept even without a figure, as dress() passes it on later.
  place(index).mood = mood;
  if (Figure* figure = place(index).figure) figure->get<Animator>()->set("happy", mood);
}

void HeroImage::onEnabled() {
  WorldImage::onEnabled();  // creates the stage
  if (!world()) return;
  findFigures();
  // Nothing counts as worn now, so every look is put on in full. All are reset before the first is
  // dressed, because fitSides() measures each place that counts as dressed.
  for (Place& place : m_Places) place.dressed.reset();
  for (Place& place : m_Places) dress(place);
}

void HeroImage::findFigures() {
  auto figures = world()->all<Figure>();
  for (size_t i = 0; i < figures.size(); i++) {
    Place& place = this->place(int(i));
    // A figure that is known already must not get a second Blink or callback, nor have its present
    // pose taken for its original one.
    if (place.figure) continue;
    place.figure = figures[i];
    place.at = figures[i]->object().localPosition();
    place.facing = figures[i]->object().localRotation();
    place.size = figures[i]->object().localScale();
    figures[i]->object().add<Blink>();
    // The callback keeps the number and not the place, since the list may move when it grows.
    figures[i]->get<Animator>()->called.add(this, [this, i](std::string_view what) {
      if (what == "Weapon") arm(m_Places[i]);
    });
  }
}

void HeroImage::onResized() {
  WorldImage::onResized();
  if (isActive()) fitSides();
}

// On a narrow screen the camera takes in more, so that nobody's elbows are cut off.
void HeroImage::fitSides() {
  constexpr float ELBOWS = 1.2f;  // a hero with a weapon is wider by this factor
  if (!world()) return;
  // The angle of the stage itself is read once. Read again later, it would be one that was already
  // widened.
  if (!m_Eye) {
    m_Eye = world()->below<Camera>();
    m_FieldOfView = m_Eye->fieldOfView();
  }
  float widest = 0;  // half the width that the camera must take in, at the distance of 1
  for (const Place& place : m_Places) {
    if (!place.figure || !place.dressed) continue;
    const float half = place.figure->mesh()->high().x * place.figure->object().localScale().x * ELBOWS;
    // Measured from where the hero belongs, not from where he is, so a hero who is still running
    // in is counted at his goal.
    widest = std::max(widest, (std::abs(place.at.x) + half) / (place.at.z - m_Eye->object().localPosition().z));
  }
  const Vector2 size = object().rect()->size();
  // The angle is vertical, hence height by width. A half width of 1.2 at a distance of 5 gives
  // 0.24; in a picture of 500 by 1000 that becomes 2 * atan(0.48), about 51 degrees. If the
  // stage's own angle is larger, it stays.
  const float least = toDegrees(2 * std::atan(widest * size.y / std::max(size.x, 1.f)));
  m_Eye->setFieldOfView(std::max(m_FieldOfView, least));
}

void HeroImage::onDisabled() {
  WorldImage::onDisabled();
  m_Yaw = 0;
  for (Place& place : m_Places) place.mood = 0;
}

Figure* HeroImage::nextToFidget() {
  std::vector<Figure*> seen;
  for (const Place& place : m_Places)
    if (place.figure && place.figure->isActive()) seen.push_back(place.figure);
  // The upper bound isn't drawn, so the size itself can stand here.
  return seen.empty() ? nullptr : seen[size_t(Random::between(0, int(seen.size())))];
}

// One of the heroes makes a small move now and then, but not just after a hero was replaced.
void HeroImage::onFrame() {
  constexpr float LEAST = 5, MOST = 10;  // seconds
  constexpr int WAYS = 3;
  double now = Time::unscaledNow();
  if (now < m_FidgetsAt || m_Places.empty()) return;
  // 0 means that the wait begins anew: this frame only draws a time, and the first move comes 5 to
  // 10 seconds later.
  if (m_FidgetsAt > 0)
    if (Figure* figure = nextToFidget())
      figure->get<Animator>()->trigger("fidget" + std::to_string(Random::between(1, WAYS + 1)));
  m_FidgetsAt = now + Random::between(LEAST, MOST);
}

static Material::Values lightOn(const HeroLook& look) {
  return look.isOwned ? Material::Values() : Material::Values{{"_Intensity", 0.34f}};
}

void HeroImage::dress(Place& place) {
  if (!place.figure || !place.look) return;  // no hero is to be shown: the figure stays as in the stage's template
  // Noted before the work is done, as fitSides() and arm() below read it. An equal look ends here,
  // so repeated calls of show() don't restart anything.
  auto before = std::exchange(place.dressed, place.look);
  if (place.look == before) return;
  m_FidgetsAt = 0;
  const HeroLook& look = *place.look;
  // Only the skin decides. With another weapon or colour the hero keeps his pose and doesn't run
  // in again.
  bool isSame = before && before->skin == look.skin;
  if (!isSame) {
    place.figure->object().setActive(true);
    place.figure->setMesh(look.skin);
    const float height = place.figure->mesh()->high().y;
    // A hero 2.75 high is scaled by 2.2 / 2.75 = 0.8, and a small one isn't enlarged. The factor
    // is applied to the original size, so it doesn't add up from hero to hero.
    place.figure->object().setLocalScale(place.size * std::min(1.f, HIGHEST / std::max(height, 0.1f)));
    place.figure->object().setLocalRotation(place.facing);
    // Needs the new mesh and its scale, so it can't come earlier.
    fitSides();
    m_Yaw = 0;
    if (auto* sparks = world()->below<ColoredParticles>()) sparks->StartPlay(look.color, {}, true);
  }
  place.figure->setValues(lightOn(look));
  if (auto* ring = world()->find("Ring")) ring->get<GroundSprite>()->setColor(look.color);
  auto* animator = place.figure->get<Animator>();
  animator->set("happy", place.mood);
  if (isSame && before->weapon != look.weapon) return animator->trigger("swap");  // this move calls arm()
  arm(place);
  if (!isSame && m_Way > 0 && m_CanRun) runIn(place);
}

void HeroImage::arm(Place& place) {
  // The animator may call for a weapon after the hero was cleared or sent away.
  if (!place.dressed) return;
  const HeroLook& look = *place.dressed;
  for (Model* weapon :
       {place.figure->hold("HandR", look.weapon), place.figure->hold("HandL", look.isDual ? look.weapon : "")})
    if (weapon) weapon->setValues(lightOn(look));
  place.figure->get<Animator>()->set("weaponType", look.weapon.empty() ? 0 : look.weaponType);
}

void HeroImage::runIn(Place& place) {
  constexpr float SECONDS = 1, BRAKES = 0.29f, TO_RUN = 0.2f;
  // The place's index in the list sets his turn: with 0.3 between them, the third hero starts
  // after 0.6 seconds and stays hidden until then.
  const float waits = m_Apart * float(&place - m_Places.data());
  Object& hero = place.figure->object();
  auto* animator = place.figure->get<Animator>();
  animator->set("running", 1);
  animator->update(TO_RUN);  // he is seen running at once, not standing with hanging arms
  hero.setLocalPosition(place.at + Vector3{0, 0, m_Way});
  hero.setLocalRotation(place.facing);
  hero.setActive(waits == 0);
  place.run.kill();
  place.run = Sequence(&hero)
                  .callAt(waits, [&hero] { hero.setActive(true); })
                  .insert(waits, moveLocalTo(hero, place.at, SECONDS).ease(Ease::OutCirc))
                  .callAt(waits + SECONDS - BRAKES,
                          [animator] {
                            animator->set("running", 0);
                            animator->trigger("brake");
                          })
                  .unscaled();
}

void HeroImage::sendAway(int index) {
  constexpr float TURN = 0.2f, SECONDS = 1;
  Figure* figure = place(index).figure;
  place(index).look.reset();
  place(index).dressed.reset();
  if (!figure) return;
  Object& hero = figure->object();
  place(index).run.kill();
  figure->get<Animator>()->set("running", 1);
  // In turn() 180 degrees is the front, so no rotation shows his back. He runs off to the spot
  // from which runIn() lets heroes start.
  turnTo(hero, Quaternion{}, TURN).unscaled();
  moveLocalTo(hero, place(index).at + Vector3{0, 0, m_Way}, SECONDS).ease(Ease::InQuad).unscaled();
}

void HeroImage::takeStage(int index) {
  constexpr float SECONDS = 0.5f;
  cheer(index);
  place(index).dressed.reset();  // the next show() lets its hero run in, even if he stood here before
  if (Figure* figure = place(index).figure)
    moveLocalTo(figure->object(), Vector3(), SECONDS).ease(Ease::InOutQuad).unscaled();
}

// ---- Fingers

void HeroImage::onCreated() {
  WorldImage::onCreated();
  auto& finger = object().add<GuiDragDetector>();
  finger.setHorizontal(true);
  finger.Clicked.add(this, [this](Vector2 position) {
    if (isInMiddle(position)) clicked();
  });
  // While the finger moves, each step turns the hero. Once it is lifted, the whole way and the
  // time since the press decide whether it was a fling.
  finger.Dragged.add(this, [this, &finger](Vector2 step, Vector2 way, bool isOver) {
    isOver ? fling(way.x, finger.pressedAt()) : turn(step.x);
  });
}

// In a wide window the picture has much empty ground beside the hero: only its middle counts, as wide as a phone.
bool HeroImage::isInMiddle(Vector2 position) const {
  constexpr float A_PHONE = 1080;
  const auto corners = object().rect()->worldCorners();
  // At a scale of 0.5 a click counts up to 270 pixels to either side of the centre.
  return std::abs(position.x - (corners[0].x + corners[2].x) / 2) < A_PHONE / 2 * object().scale().x;
}

void HeroImage::turn(float pixels) {
  constexpr float DEGREES_AN_INCH = 60;
  if (m_Places.empty() || !m_Places[0].figure) return;
  // Reckoned in inches, so that the same movement of the finger turns him equally far on every
  // screen: at 160 dpi, 80 pixels make 30 degrees.
  m_Yaw -= pixels * DEGREES_AN_INCH / Screen::get().dpi;
  m_Places[0].figure->object().setLocalRotation(Quaternion::about(Vector3::up(), 180 + m_Yaw));
}

void HeroImage::fling(float pixels, double began) {
  constexpr float INCHES = 0.3f, SECONDS = 0.3f;
  const bool isQuick = Time::unscaledNow() - began < SECONDS;
  // At 400 dpi the finger must go more than 120 pixels in less than 0.3 seconds. To the left means
  // 1, the next, and to the right -1.
  if (isQuick && std::abs(pixels) > INCHES * Screen::get().dpi) flung(pixels < 0 ? 1 : -1);
}

}  // namespace QV::Gui
