#include "game/match/view/Wreck.h"

#include <map>
#include <numbers>
#include <numeric>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/effects/ThrownBody.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/world/Material.h"
#include "game/match/view/GamePool.h"

using namespace engine;

namespace QV::Game {

COMPONENT(Wreck)

namespace {
constexpr int SLICES = 4;  // in each half, the lower and the upper one

// The pieces of all meshes that were cut so far, by the whole mesh.
struct CutMeshes : Component {
  std::map<std::weak_ptr<Mesh>, std::shared_ptr<Mesh>, std::owner_less<>> pieces;
};
COMPONENT(CutMeshes)

// The same corner for the inner side of the surface, which is seen when the thing has burst.
Mesh::Vertex turned(Mesh::Vertex corner) {
  auto against = [](uint32_t bytes) {
    uint32_t all = 0;
    for (int shift : {0, 8, 16}) all |= uint32_t(uint8_t(-int8_t(bytes >> shift))) << shift;
    return all;
  };
  corner.normal = against(corner.normal);
  corner.away = against(corner.away);
  corner.color = (corner.color & 0xff000000) | ((corner.color >> 1) & 0x7f7f7f);  // darker
  return corner;
}

struct Piece {
  std::vector<Mesh::Vertex> corners;  // three for each triangle

  void add(const Mesh::Vertex* side) {
    for (int i : {0, 1, 2}) corners.push_back(side[i]);
    for (int i : {0, 2, 1}) corners.push_back(turned(side[i]));
  }
  Vector3 middle() const {
    Vector3 sum;
    for (const Mesh::Vertex& corner : corners) sum += corner.position;
    return sum / float(std::max<size_t>(1, corners.size()));
  }
};

// Cuts a mesh into pieces, and returns them as one mesh with a joint for each piece. Two successive triangles
// usually form a face with four corners: they stay together.
std::shared_ptr<Mesh> cut(const Mesh& whole) {
  const Vector3 center = (whole.low() + whole.high()) / 2;
  std::array<Piece, SLICES * 2> pieces;
  std::vector<Mesh::Vertex> corners;
  for (const Mesh::Part& part : whole.parts()) {
    if (part.material && part.material->isClear()) continue;  // nothing is left of light and glass
    for (size_t i = part.first; i < part.first + part.count; i++) {
      corners.push_back(whole.vertices()[whole.order()[i]]);
      corners.back().position = whole.restPlaces()[corners.back().joint].point(corners.back().position);
    }
  }
  for (size_t i = 0; i < corners.size(); i += 6) {
    const size_t end = std::min(i + 6, corners.size());
    Vector3 middle;
    for (size_t corner = i; corner < end; corner++) middle += corners[corner].position / float(end - i);
    const float turn = std::atan2(middle.x - center.x, middle.z - center.z) / (2 * std::numbers::pi_v<float>)+0.5f;
    const int slice = std::min(int(turn * SLICES), SLICES - 1);
    for (size_t side = i; side < end; side += 3)
      pieces[size_t(slice + (middle.y > center.y ? SLICES : 0))].add(&corners[side]);
  }
  std::vector<Mesh::Vertex> vertices;
  std::vector<Mesh::Joint> joints{{"Root"}};
  for (const Piece& piece : pieces) {
    const Vector3 middle = piece.middle();
    for (Mesh::Vertex corner : piece.corners) {
      corner.position -= middle;
      corner.joint = uint8_t(joints.size());
      vertices.push_back(corner);
    }
    joints.push_back({"Part" + std::to_string(joints.size()), 0, middle});
  }
  std::vector<uint32_t> order(vertices.size());
  std::iota(order.begin(), order.end(), 0u);
  return std::make_shared<Mesh>(std::move(vertices), std::move(order), std::move(joints));
}
}  // namespace

void Wreck::Leave(GamePool& pool, const Model& thing) {
  if (auto* wreck = thing.mesh() ? pool.Rent<Wreck>() : nullptr) wreck->burst(thing);
}

void Wreck::burst(const Model& thing) {
  auto& all = onlyOne<CutMeshes>().pieces;
  auto& pieces = all[thing.sharedMesh()];
  if (!pieces) {
    pieces = cut(*thing.mesh());
    std::erase_if(all, [](const auto& each) { return each.first.expired(); });
  }
  m_LiveTime = Random::between(1.2f, 1.8f);
  object().setPosition(thing.object().position());
  object().setRotation(thing.object().rotation());
  object().setLocalScale(thing.object().scale());
  m_Pieces->setMesh(pieces);
  m_Pieces->setColor(thing.ink().color);
  object().setActive(true);
  for (ThrownBody* part : m_Pieces->object().all<ThrownBody>()) {
    part->onFilled();  // notes the piece's place in the new mesh, to which reset() moves it
    part->reset();
    part->setGround(object().position().y);
    const Vector3 place = part->object().position(), out = place - object().position();
    const Vector3 away = normalized(Vector3{out.x, 0, out.z}) * Random::between(3.f, 6.f);
    const Vector3 beside{Random::between(-0.4f, 0.4f), Random::between(0.1f, 0.5f), Random::between(-0.4f, 0.4f)};
    part->pushAt(away + Vector3{0, Random::between(4.f, 8.f), 0}, place + beside);
  }
}

void Wreck::onFrame() {
  constexpr float SINKS = 0.6f;  // seconds
  m_LiveTime -= Time::delta();
  const float size = 0.75f * clamp01(m_LiveTime / SINKS);
  for (ThrownBody* part : m_Pieces->object().all<ThrownBody>()) part->object().setLocalScale(Vector3::one() * size);
  if (m_LiveTime > 0) return;
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
