/*
 * Gathers flat four-cornered pieces in memory, sorts them from far to near and draws those on the
 * ground and the others with one call each. begin() opens a batch with one depth, add() appends
 * vertices to it, arrange() copies the batches in order into m_Arranged, and show() uploads one of
 * its two lists. Pieces added before the first begin() belong to no batch, so arrange() leaves
 * them out. After clear() alone, show() still draws the former arrangement.
 */
#include "engine/world/Flats.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/pictures/GpuThing.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/Shader.h"
#include "engine/pictures/VertexFields.h"
#include "engine/world/Packed.h"

namespace engine {
namespace {
// The program has one set of these buffers: each camera fills it anew.
struct FlatBuffers : Component {
  GpuThing format{GpuThing::VertexArray}, vertices{GpuThing::Buffer}, order{GpuThing::Buffer};
  // How many pieces the index buffer covers. Its indices don't depend on what the pieces show, so
  // they are written again only when this is too small.
  size_t pieces = 0;
};
COMPONENT(FlatBuffers)
}  // namespace

void Flats::clear() {
  m_Vertices.clear();
  m_Batches.clear();
}

void Flats::begin(float depth, bool isOnGround) { m_Batches.push_back({depth, m_Vertices.size(), isOnGround}); }

void Flats::add(const Vector3 (&corners)[4], Color low, Color high, const FlatLook& look) {
  uint32_t colors[2] = {packed(low), packed(high)};
  for (size_t i = 0; i < 4; i++) {
    // The corners get -1,-1, then 1,-1, then 1,1 and -1,1. Below, i / 2 gives the first two the
    // low colour and the last two the high one.
    Vector2 local{i == 0 || i == 3 ? -1.f : 1.f, i < 2 ? -1.f : 1.f};
    m_Vertices.push_back({corners[i], local, colors[i / 2], uint8_t(look.shape), packed(look.edge), packed(look.amount),
                          packed(look.glow)});
  }
}

void Flats::add(Vector3 middle, Vector3 right, Vector3 up, Color color, const FlatLook& look) {
  constexpr float WIDE = 3;  // units
  // `right` reaches from the middle to a side, so this begins with rings 6 units across.
  if (look.shape == Flat::Ring && Device::get().isDrawnByProcessor && right.length() >= WIDE)
    return addAlongLine(middle, right, up, color, look);
  add({middle - right - up, middle + right - up, middle + right + up, middle - right + up}, color, color, look);
}

// Nearly all of a wide ring's square is empty, but a processor pays for each pixel of it. So the ring gets short pieces
// along its line instead. Each begins exactly where the last one ended, which leaves neither gaps nor overlaps.
void Flats::addAlongLine(Vector3 middle, Vector3 right, Vector3 up, Color color, const FlatLook& ring) {
  constexpr int PIECES = 24;
  constexpr float MARGIN = 0.03f;   // on both sides of the line, for its soft borders, and as the pieces are straight
  constexpr float WITH_RIM = 1.4f;  // Flat.shader makes red lines wider by this factor, for their dark rim
  // An edge of 0.2 gives 1 - 0.28 - 0.03 = 0.69 and 1.03. Halfway along a piece, its straight
  // outer side is at 1.03 * cos(7.5°) = 1.02, still outside the circle.
  const float inner = std::max(1 - ring.edge * WITH_RIM - MARGIN, 0.f), outer = 1 + MARGIN;
  Vector2 last{0, 1};
  for (int i = 1; i <= PIECES; i++) {
    // The modulo makes the last angle exactly 0, so the ring closes at the very point where it
    // began; the sine of a rounded full turn isn't quite 0.
    const float angle = float(i % PIECES) / PIECES * 2 * std::numbers::pi_v<float>;
    const Vector2 next{std::sin(angle), std::cos(angle)};
    for (Vector2 local : {last * inner, next * inner, next * outer, last * outer})
      m_Vertices.push_back({middle + right * local.x + up * local.y, local, packed(color), uint8_t(ring.shape),
                            packed(ring.edge), packed(ring.amount), packed(ring.glow)});
    last = next;
  }
}

void Flats::arrange() {
  auto end = [&](size_t batch) {
    return batch + 1 < m_Batches.size() ? m_Batches[batch + 1].first : m_Vertices.size();
  };
  // Indices are sorted instead of the batches, as end() needs these in the order of begin().
  // Batches of equal depth keep that order too.
  std::vector<size_t> order(m_Batches.size());
  for (size_t i = 0; i < order.size(); i++) order[i] = i;
  std::stable_sort(order.begin(), order.end(),
                   [&](size_t a, size_t b) { return m_Batches[a].depth > m_Batches[b].depth; });
  for (auto& arranged : m_Arranged) arranged.clear();
  for (size_t i : order) {
    auto& arranged = m_Arranged[m_Batches[i].isOnGround];
    arranged.insert(arranged.end(), m_Vertices.begin() + ptrdiff_t(m_Batches[i].first),
                    m_Vertices.begin() + ptrdiff_t(end(i)));
  }
}

void Flats::show(const Projection& projection, bool isOnGround) {
  const std::vector<Vertex>& shown = m_Arranged[isOnGround];
  if (shown.empty()) return;
  auto& buffers = onlyOne<FlatBuffers>();
  if (!buffers.format) {
    buffers.format.make();
    buffers.vertices.make();
    buffers.order.make();
    // New buffers hold no indices, whatever the old ones had.
    buffers.pieces = 0;
  }
  glBindVertexArray(buffers.format);
  glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(shown.size() * sizeof(Vertex)), shown.data(), GL_STREAM_DRAW);
  describeVertices(sizeof(Vertex), {{3, GL_FLOAT, offsetof(Vertex, position)},
                                    {2, GL_FLOAT, offsetof(Vertex, local)},
                                    {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                                    {4, GL_UNSIGNED_BYTE, offsetof(Vertex, shape), true}});
  // The vertex array remembers this binding, so it must be bound before.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.order);
  size_t pieces = shown.size() / 4;
  if (pieces > buffers.pieces) {
    // Twice the need, so that a slowly growing number doesn't rebuild the indices each time: 100
    // pieces make room for 200. Piece 1 gets 4, 5, 6 and 6, 7, 4.
    buffers.pieces = pieces * 2;
    std::vector<uint32_t> order;
    for (uint32_t i = 0; i < buffers.pieces; i++)
      for (uint32_t corner : {0u, 1u, 2u, 2u, 3u, 0u}) order.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(order.size() * 4), order.data(), GL_STATIC_DRAW);
  }
  glEnable(GL_BLEND);
  // Colours count as already multiplied by their alpha: with alpha 0 they are added to what lies
  // behind, with alpha 1 they replace it.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDisable(GL_CULL_FACE);
  glDepthMask(GL_FALSE);
  Shader& shader = Shader::get("Flat");
  shader.use();
  shader.set("projection", projection);
  glDrawElements(GL_TRIANGLES, GLsizei(pieces * 6), GL_UNSIGNED_INT, nullptr);
  // These are fixed values, not those found at the start: whatever draws next gets depth writes
  // and culling on, and blending off.
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
  glEnable(GL_CULL_FACE);
}

}  // namespace engine
