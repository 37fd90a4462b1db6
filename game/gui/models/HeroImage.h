#pragma once
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/world/WorldImage.h"

namespace engine {
class Animator;
class Figure;
}  // namespace engine

struct WeaponConcreteTier;
namespace QV::Meta {
class LegendBase;
class PlayerLegend;
}  // namespace QV::Meta

namespace QV::Gui {

// What is seen of a hero.
struct HeroLook {
  std::string skin, weapon;  // meshes; no weapon: empty hands
  bool isDual = false;       // one weapon in each hand
  float weaponType = 0;      // decides how he holds it
  engine::Color color;       // of his rarity
  bool isOwned = true;       // false: he stands in the dark
  bool operator==(const HeroLook&) const = default;

  static HeroLook of(const Meta::LegendBase& hero, const WeaponConcreteTier& weapon);
  static HeroLook of(const Meta::PlayerLegend& hero);
  void take(const WeaponConcreteTier& gun);
};

// Heroes on a small stage inside a window. A finger turns the first hero, a quick swipe asks for another one, and a tap
// is a click. To add it, write in a .template file:
//
//   Hero HeroImage world=HomeStage way=60 clicked=showHero
//
// A stage has a place for each of its Figures; those of empty places are switched off. The stage exists only while the
// image is seen: calls that come before take effect as soon as it is.
class HeroImage : public engine::WorldImage {
 public:
  void show(const HeroLook& hero, int place = 0);
  void clear(int place);
  // false: new heroes stand at their places at once, whatever `way` is.
  void letRunIn(bool canRun) { m_CanRun = canRun; }
  void cheer(int place = 0, bool isHappy = true) { feel(place, isHappy); }  // until the image is hidden
  void droop() { feel(0, -1); }                                             // hangs his head until the image is hidden
  void sendAway(int place);                                                 // he runs back to where he came from
  void takeStage(int place);                                                // moves him to the middle, where he cheers
  engine::Event<> clicked;
  engine::Event<int> flung;  // a quick finger wants to see the next hero (1) or the one before (-1)

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onResized() override;
  void onFrame() override;
  FIELDS(m_Way, m_Apart, clicked, flung)

 protected:
  engine::Figure* figureAt(int place) { return this->place(place).figure; }
  virtual engine::Figure* nextToFidget();  // the figure that makes the next small move; nullptr: none

 private:
  void feel(int place, float mood);
  struct Place {
    std::optional<HeroLook> look, dressed;
    float mood = 0;  // 1: he cheers; -1: he lets his head hang
    engine::Ref<engine::Figure> figure;
    engine::Vector3 at, size;
    engine::Quaternion facing;
    engine::Tween run;  // of the hero, to his place on the stage
  };
  Place& place(int index);
  void findFigures();
  void fitSides();
  void dress(Place& place);
  void arm(Place& place);
  void runIn(Place& place);
  bool isInMiddle(engine::Vector2 position) const;
  void turn(float pixels);
  void fling(float pixels, double began);

  std::vector<Place> m_Places;
  float m_Way = 0;    // a new hero comes running from this far behind his place; 0: he stands there at once
  float m_Apart = 0;  // seconds by which each hero comes running after the one before him
  bool m_CanRun = true;
  engine::Ref<engine::Camera> m_Eye;
  float m_FieldOfView = 0;  // what m_Eye has in the stage's template; fitSides() may give it more
  float m_Yaw = 0;
  double m_FidgetsAt = 0;  // when the next hero makes a small move
};

}  // namespace QV::Gui
