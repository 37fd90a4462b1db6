#include "game/match/entities/PlayerRocket.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PlayerRocket)

void PlayerRocket::Prepare(Object& forCharacter, const std::string& pod) {
  m_Owner = forCharacter;
  m_LiveTime = 0;
  m_Main->setMesh(pod);
  if (std::exchange(m_Pod, pod) != pod) cut();
  m_Main->object().setActive(true);
  m_Parts->setActive(false);
  object().setActive(true);
}

void PlayerRocket::UpdateToFract(float fract) {
  constexpr float HEIGHT = 15;
  if (m_LiveTime > 0 || !m_Owner) return;
  object().setPosition(m_Owner->position() + Vector3{0, HEIGHT * (1 - std::min(fract * fract, 1.f)), 0});
  if (fract >= 1) PlayUnpack();
}

void PlayerRocket::PlayUnpack() {
  m_LiveTime = 5;
  m_Main->object().setActive(false);
  m_Parts->setActive(true);
  for (ThrownBody* part : m_Parts->all<ThrownBody>()) {
    part->reset();
    part->setGround(object().position().y);
    const Vector3 place = part->object().localPosition();
    const Vector3 away = normalized(Vector3{place.x, 0, place.z}) * Random::between(3.f, 6.f);
    const Vector3 beside{Random::between(-0.4f, 0.4f), Random::between(0.1f, 0.5f), Random::between(-0.4f, 0.4f)};
    part->pushAt(away + Vector3{0, Random::between(4.f, 8.f), 0}, part->object().position() + beside);
  }
}

void PlayerRocket::onFrame() {
  constexpr float SINKS = 0.5f;  // seconds
  if (m_LiveTime <= 0) return;
  m_LiveTime -= Time::delta();
  const float size = 0.75f * clamp01(m_LiveTime / SINKS);
  for (ThrownBody* part : m_Parts->all<ThrownBody>()) part->object().setLocalScale(Vector3::one() * size);
  if (m_LiveTime <= 0) Free();
}

void PlayerRocket::OwnerFreed() {
  if (m_LiveTime <= 0) Free();
}

void PlayerRocket::Free() {
  m_LiveTime = 0;
  m_Owner = nullptr;
  object().setActive(false);
  if (pool) pool->Return(this);
}

// ---- The pieces

namespace {
struct Piece {
  std::vector<Mesh::Vertex> vertices;
  std::vector<uint32_t> order;

  void add(const Mesh& whole, const uint32_t* corners) {
    for (int i : {0, 1, 2}) {
      order.push_back(uint32_t(vertices.size()));
      vertices.push_back(whole.vertices()[corners[i]]);
    }
    for (int i : {0, 2, 1}) {  // its other side, which nobody has seen
      order.push_back(uint32_t(vertices.size()));
      vertices.push_back(turned(whole.vertices()[corners[i]]));
    }
  }
  static Mesh::Vertex turned(Mesh::Vertex corner) {
    auto against = [](uint32_t bytes) {
      uint32_t all = 0;
      for (int shift : {0, 8, 16}) all |= uint32_t(uint8_t(-int8_t(bytes >> shift))) << shift;
      return all;
    };
    auto darker = [](uint32_t color) { return (color & 0xff000000) | ((color >> 1) & 0x7f7f7f); };
    corner.normal = against(corner.normal);
    corner.away = against(corner.away);
    corner.color = darker(corner.color);
    return corner;
  }
  Vector3 middle() const {
    Vector3 sum;
    for (const Mesh::Vertex& corner : vertices) sum += corner.position;
    return sum / float(std::max<size_t>(1, vertices.size()));
  }
};
}  // namespace

// Like a cake, and once through its middle. Two triangles in a row are one side of something, which stays whole.
void PlayerRocket::cut() {
  const Mesh& whole = *m_Main->mesh();
  const Vector3 center = (whole.low() + whole.high()) / 2;
  std::array<Piece, SLICES * 2> pieces;
  const auto& order = whole.order();
  for (size_t i = 0; i + 2 < order.size(); i += 6) {
    const size_t end = std::min(i + 6, order.size());
    Vector3 middle;
    for (size_t corner = i; corner < end; corner++) middle += whole.vertices()[order[corner]].position / float(end - i);
    const float turn = std::atan2(middle.x - center.x, middle.z - center.z) / (2 * std::numbers::pi_v<float>)+0.5f;
    const int slice = std::min(int(turn * SLICES), SLICES - 1);
    for (size_t corner = i; corner < end; corner += 3)
      pieces[size_t(slice + (middle.y > center.y ? SLICES : 0))].add(whole, &order[corner]);
  }
  const auto models = m_Parts->all<Model>();
  for (size_t i = 0; i < std::min(models.size(), pieces.size()); i++) {
    const Vector3 middle = pieces[i].middle();
    for (Mesh::Vertex& corner : pieces[i].vertices) corner.position -= middle;
    models[i]->setMesh(
        std::make_shared<Mesh>(std::move(pieces[i].vertices), std::move(pieces[i].order), whole.joints()));
    models[i]->object().setLocalPosition(middle);
    models[i]->object().setLocalRotation({});
    models[i]->object().get<ThrownBody>()->onFilled();  // from here it flies
  }
}

}  // namespace QV::Game
