#include "engine/effects/Particles.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/interface/Canvas.h"
#include "engine/world/Camera.h"

namespace engine {
namespace {
// Pieces are drawn nearer to the eye by this many units, so that the ground doesn't cut them.
constexpr float IN_FRONT = 0.8f;
constexpr float OVER_GROUND = 0.25f;  // for pieces that lie on the ground; with less, a platform cuts them into stripes

float within(Vector2 range) { return Random::between(range.x, range.y); }

// Any direction within `spread` degrees of the y axis, all of them equally likely.
Vector3 anyDirection(float spread) {
  float least = std::cos(toRadians(std::min(spread, 180.f)));
  float y = Random::between(least, 1.f), turn = Random::unit() * 2 * std::numbers::pi_v<float>;
  float flat = std::sqrt(std::max(0.f, 1 - y * y));
  return {std::sin(turn) * flat, y, std::cos(turn) * flat};
}

// Draws particles at their place among a canvas's images.
struct FlatParticles : Graphic {
  void onFrame() override { redraw(); }
  void draw(Drawing& drawing, const Plane& plane) override {
    if (auto* particles = get<Particles>()) particles->drawFlat(drawing, plane);
  }
  FIELDS()
};
}  // namespace

COMPONENT(Particles)
COMPONENT(FlatParticles)

void Particles::prepareLooks() {
  for (int i = 0; i <= STEPS; i++) {
    float time = float(i) / STEPS;
    m_Looks[size_t(i)] = {m_Colors.at(time), m_Sizes.isEmpty() ? 1 : m_Sizes.at(time)};
  }
}

void Particles::setColors(Gradient colors) {
  m_Colors = std::move(colors);
  prepareLooks();
}

void Particles::cover(Vector2 size, bool isRound) {
  // Pieces begin so far inside the area that none sticks out of it, if there is room for that.
  const Vector2 room{std::max(size.x - m_Size.y, 0.f), std::max(size.y - m_Size.y, 0.f)};
  m_Radius = isRound ? room.x / 2 : 0;
  m_Box = isRound ? Vector3{} : Vector3{room.x, 0, room.y};
  const float area = size.x * size.y * (isRound ? std::numbers::pi_v<float> / 4 : 1);
  const float least = 2 / (m_Rate * m_Life.y);  // so that even the narrowest strip has a piece or two
  m_Ground = m_Rate > 0 ? std::max(area, least) : 1;
}

void Particles::onEnabled() {
  prepareLooks();
  m_IsFlat = object().above<Canvas>() && object().rect();
  if (!m_IsFlat) Visible::onEnabled();
  else if (!get<FlatParticles>()) object().add<FlatParticles>().setTarget(false);
  if (!m_IsWaiting) play();
}

void Particles::onDisabled() {
  if (!m_IsFlat) Visible::onDisabled();
}

void Particles::play() {
  m_IsEmitting = m_Rate > 0 || m_RatePerMeter > 0 || m_Loops;
  m_Time = m_Owed = 0;
  m_LastPlace = object().position();
  emit(m_Burst);
}

void Particles::stop() { m_IsEmitting = false; }
void Particles::clear() {
  stop();
  m_Pieces.clear();
}

void Particles::play(Object& effect) {
  for (Particles* particles : effect.all<Particles>(Search::ActiveOnly)) particles->play();
}

void Particles::stop(Object& effect) {
  for (Particles* particles : effect.all<Particles>()) particles->stop();
}

void Particles::clear(Object& effect) {
  for (Particles* particles : effect.all<Particles>()) particles->clear();
}

bool Particles::isPlaying(const Object& effect) {
  auto all = effect.all<Particles>();
  return std::any_of(all.begin(), all.end(), [](Particles* particles) { return particles->isPlaying(); });
}

void Particles::emit(int count) {
  if (m_IsCarried || m_IsFlat) emitAt({}, {}, count);
  else emitAt(object().position(), object().rotation(), count);
}

void Particles::emitAt(Vector3 place, Quaternion rotation, int count) {
  float scale = m_IsCarried || m_IsFlat ? 1 : object().scale().x;
  for (int i = 0; i < count; i++) {
    Vector3 direction = anyDirection(m_Spread), start = direction * m_Radius * std::sqrt(Random::unit());
    if (m_Spread < 90) {  // pieces start in a circle instead of a ball
      start = anyDirection(180);
      start = normalized(Vector3{start.x, 0, start.z}) * m_Radius * std::sqrt(Random::unit());
    }
    if (m_IsOnGround || m_IsFlat) {  // pieces fly within their plane
      float turn = Random::unit() * 2 * std::numbers::pi_v<float>;
      if (m_Spread < 180) turn = toRadians(Random::between(-m_Spread, m_Spread));
      direction = m_IsFlat ? Vector3{std::sin(turn), std::cos(turn), 0} : Vector3{std::sin(turn), 0, std::cos(turn)};
      start = direction * m_Radius * std::sqrt(Random::unit());
    }
    start += Vector3{Random::between(-0.5f, 0.5f), Random::between(-0.5f, 0.5f), Random::between(-0.5f, 0.5f)} * m_Box;
    Color color = m_OtherColor.a > 0 && Random::unit() < 0.5f ? m_OtherColor : m_Color;
    m_Pieces.push_back({place + rotation * start * scale, rotation * direction * (within(m_Speed) * scale), 0,
                        within(m_Life), within(m_Size) * scale, within(m_Angle), within(m_Spin), color});
  }
}

void Particles::move(float seconds) {
  float kept = std::exp(-m_Drag * seconds);
  Vector3 fall{0, -m_Gravity * seconds, 0};
  size_t alive = 0;
  for (Piece& piece : m_Pieces) {
    piece.age += seconds;
    if (piece.age >= piece.life) continue;
    piece.velocity = (piece.velocity + fall) * kept;
    piece.place += piece.velocity * seconds;
    piece.turn += piece.spin * seconds;
    m_Pieces[alive++] = piece;
  }
  m_Pieces.resize(alive);
}

void Particles::advance(float seconds) {
  // In seconds. All pieces that are emitted in one step begin in one place: longer steps would show that.
  constexpr float LONGEST = 0.1f;
  for (; seconds > LONGEST; seconds -= LONGEST) advanceOnce(LONGEST);
  advanceOnce(seconds);
}

void Particles::advanceOnce(float seconds) {
  move(seconds);
  if (!m_IsEmitting) return;
  m_Time += seconds;
  m_Owed += m_Rate * m_Ground * seconds;
  if (m_RatePerMeter > 0) {
    Vector3 place = object().position();
    m_Owed += m_RatePerMeter * (place - m_LastPlace).length();
    m_LastPlace = place;
  }
  int due = int(m_Owed);
  m_Owed -= float(due);
  emit(due);
  if (m_Time < m_Duration) return;
  m_Time = 0;
  m_IsEmitting = m_Loops;
  if (m_Loops) emit(m_Burst);
}

// Particles of the interface don't slow down with the match behind them. After a long pause they go on where they were.
void Particles::onFrame() { advance(m_IsFlat ? std::min(Time::unscaledDelta(), 1 / 3.f) : Time::delta()); }

Particles::Look Particles::lookOf(const Piece& piece) const {
  const Look& look = m_Looks[size_t(piece.age / piece.life * STEPS)];
  return {look.color * piece.color, look.size * piece.size};
}

void Particles::show(Sight& sight, const Camera& camera) {
  if (m_Pieces.empty()) return;
  const Object& eye = camera.object();
  const Vector3 from = eye.position();
  Vector3 right = eye.rotation() * Vector3::right(), up = eye.rotation() * Vector3::up(), ahead = cross(right, up);
  if (m_IsOnGround) {
    right = Vector3::right();
    up = Vector3::forward();
  }
  float scale = m_IsCarried ? object().scale().x : 1;
  // All pieces of one component are drawn together. Which part of an effect covers the others depends on how far its
  // object is from the camera, so templates set the order by placing the objects. Pieces emitted along a way
  // (m_RatePerMeter) stay behind when the object moves on, so there the oldest piece's place counts.
  Vector3 middle = m_RatePerMeter > 0 ? m_Pieces[0].place : object().position();
  sight.flats.begin(dot(middle - from, ahead), m_IsOnGround);
  for (const Piece& piece : m_Pieces) {
    auto [color, size] = lookOf(piece);
    size *= scale;
    Vector3 place = m_IsCarried ? object().world().point(piece.place) : piece.place, x = right, y = up;
    float length = 1;
    if (m_Stretch > 0) {
      Vector3 velocity = m_IsCarried ? object().world().direction(piece.velocity) : piece.velocity;
      Vector3 way = m_IsOnGround ? velocity : velocity - ahead * dot(velocity, ahead);
      length += m_Stretch * way.length() / std::max(size, 0.01f);
      if (way.squaredLength() > 1e-6f) {
        y = normalized(way);
        x = normalized(cross(y, m_IsOnGround ? Vector3::up() : -ahead));
      }
    } else if (piece.turn != 0) {
      float angle = toRadians(piece.turn), s = std::sin(angle), c = std::cos(angle);
      x = right * c - up * s;
      y = right * s + up * c;
    }
    place += normalized(from - place) * (m_IsOnGround ? OVER_GROUND : std::max(IN_FRONT, size * 0.33f));
    sight.flats.add(place, x * (size / 2), y * (size / 2 * length), color, {m_Shape, m_Edge, 1, m_Glow});
  }
}

void Particles::drawFlat(Drawing& drawing, const Plane& plane) const {
  for (const Piece& piece : m_Pieces) {
    auto [color, size] = lookOf(piece);
    float angle = toRadians(piece.turn), s = std::sin(angle), c = std::cos(angle);
    Plane own;
    own.x = plane.x * c - plane.y * s;
    own.y = plane.x * s + plane.y * c;
    own.origin = plane.point(piece.place.xy());
    Shape look;
    look.top = look.bottom = color;
    bool isRound = m_Shape != Flat::Square;
    if (isRound) look.radius = size / 2;
    if (m_Shape == Flat::Soft) look.softness = size / 4;
    Vector2 half = Vector2{size, m_Shape == Flat::Streak ? size * 3 : size} / (m_Shape == Flat::Soft ? 4.f : 2.f);
    drawing.shape(own, {-half, half}, look);
  }
}

}  // namespace engine
