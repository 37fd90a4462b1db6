#pragma once
// Many small pieces that fly out of an object: sparks, smoke, leaves, confetti. An effect is a template with several
// such components.
//
//   Explosion
//     Fire   Particles burst=14 life=0.2,0.5 speed=2,6 size=0.5,1 shape=Puff colors=[#fff2a0 #ff7a1f@0.4 #40303000@1]
//     Sparks Particles burst=20 life=0.3,0.6 speed=6,12 size=0.1,0.2 shape=Streak glow=1 gravity=14
//
// Pieces fly in all directions or, with a small spread, along the object's y axis. Pairs are ranges from which each
// piece takes its own value. Below a canvas they are drawn at their place among its images, and lengths are units of
// the canvas.

#include "engine/core/Curve.h"
#include "engine/world/Flats.h"
#include "engine/world/Visible.h"

namespace engine {

class Particles : public Visible {
 public:
  void play();
  void stop();   // emits no more; pieces that fly end by themselves
  void clear();  // stops, and removes all pieces at once
  bool isPlaying() const { return m_IsEmitting || !m_Pieces.empty(); }

  // The same for all particles of an effect: those on an object and below it.
  static void play(Object& effect);
  static void stop(Object& effect);
  static void clear(Object& effect);
  static bool isPlaying(const Object& effect);

  void emit(int count);
  void emitAt(Vector3 place, Quaternion rotation, int count);
  void setColor(Color color) { m_Color = color; }  // tints all that is emitted from now on
  void setOtherColor(Color color) { m_OtherColor = color; }
  void setColors(Gradient colors);  // over a piece's life
  void setRate(float perSecond) { m_Rate = perSecond; }
  // Emits from the whole of a disc, or a rectangle, of this size in x and z. The rate then counts for each square unit.
  void cover(Vector2 size, bool isRound);
  float duration() const { return m_Duration; }
  bool isEndless() const { return m_Loops; }
  void advance(float seconds);  // as if this time had passed, in small steps

  void show(Sight& sight, const Camera& camera) override;
  void drawFlat(class Drawing& drawing, const struct Plane& plane) const;
  void onEnabled() override;
  void onDisabled() override;
  void onFrame() override;
  FIELDS(m_Burst, m_Rate, m_RatePerMeter, m_Duration, m_Loops, m_IsWaiting, m_Life, m_Speed, m_Size, m_Spread, m_Radius,
         m_Box, m_Gravity, m_Drag, m_Angle, m_Spin, m_Stretch, m_Color, m_OtherColor, m_Colors, m_Sizes, m_Shape,
         m_Edge, m_Glow, m_IsOnGround, m_IsCarried)

 private:
  struct Piece {
    Vector3 place, velocity;
    float age, life, size, turn, spin;
    Color color;
  };
  struct Look {
    Color color;
    float size;
  };
  Look lookOf(const Piece& piece) const;
  void advanceOnce(float seconds);
  void move(float seconds);
  void prepareLooks();

  int m_Burst = 0;                       // pieces emitted at once when it begins
  float m_Rate = 0, m_RatePerMeter = 0;  // pieces a second, and pieces for each metre that the object moves
  float m_Ground = 1;                    // square units that it covers; the rate is multiplied by them
  float m_Duration = 1;                  // seconds of emitting
  bool m_Loops = false;                  // begins again and again
  bool m_IsWaiting = false;              // emits nothing until play() is called
  Vector2 m_Life{0.5f, 1}, m_Speed{1, 2}, m_Size{0.2f, 0.4f};
  float m_Spread = 180;                 // degrees from the y axis
  float m_Radius = 0;                   // of the ball where pieces start; of a flat circle, if they spread less than 90
  Vector3 m_Box;                        // size of a box where pieces start
  float m_Gravity = 0, m_Drag = 0;      // drag: e^-drag of a speed is left after a second
  Vector2 m_Angle{0, 0}, m_Spin{0, 0};  // ranges of the first angle in degrees, and of the spin in degrees a second
  // Lengthens a piece along its direction, by this part of the distance that it flies in a second.
  float m_Stretch = 0;
  Color m_Color;
  Color m_OtherColor{1, 1, 1, 0};  // half of the pieces take this colour, unless it is transparent
  Gradient m_Colors{Color()};      // over a piece's life; multiplied by the piece's own colour
  Curve m_Sizes;
  Flat m_Shape = Flat::Soft;
  float m_Edge = 0.2f, m_Glow = 0;
  bool m_IsOnGround = false;  // lies flat
  bool m_IsCarried = false;   // moves with the object

  static constexpr int STEPS = 32;
  std::array<Look, STEPS + 1> m_Looks;  // at even steps of a piece's life
  std::vector<Piece> m_Pieces;
  bool m_IsEmitting = false, m_IsFlat = false;
  float m_Time = 0, m_Owed = 0;  // time: seconds since it began; owed: pieces that are due but not yet emitted
  Vector3 m_LastPlace;
};

}  // namespace engine
