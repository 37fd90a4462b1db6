/*
 * Gathers the vertices of many drawings into one buffer and splits them into calls by the textures
 * they need. add() only ever extends the last call or begins a new one, since later drawings must
 * cover earlier ones. show() uploads when something was added or the graphics card was lost, and
 * then draws the calls in order, each beginning where the one before it ended.
 */
#include "engine/pictures/Painting.h"

#include "engine/core/Device.h"
#include "engine/pictures/Typeface.h"
#include "engine/pictures/VertexFields.h"

namespace engine {
namespace {
// Must match the list of names in show(). With the glyphs, a call binds up to seven textures.
constexpr size_t MOST_TEXTURES = 6;
using Vertex = Drawing::Vertex;
}  // namespace

bool Painting::isPossible() { return glGetString(GL_VERSION) != nullptr; }

void Painting::clear() {
  m_Vertices.clear();
  m_Calls.clear();
  m_IsUploaded = false;
}

void Painting::add(const Drawing& drawing) {
  if (drawing.vertices.empty()) return;
  m_IsUploaded = false;
  auto isLetter = [](const Vertex& vertex) { return vertex.texture == Drawing::Glyphs; };
  const bool isMixed = !Device::get().isDrawnByProcessor || std::ranges::any_of(drawing.vertices, isLetter);
  auto fitsInto = [&](const Call& call) {
    if (call.isMixed != isMixed) return false;
    const bool isKnown = std::ranges::find(call.textures, drawing.texture) != call.textures.end();
    // A call that isn't mixed must agree with the drawing exactly: the same texture, or none on
    // both sides.
    if (!isMixed) return drawing.texture ? isKnown : call.textures.empty();
    return isKnown || !drawing.texture || call.textures.size() < MOST_TEXTURES;
  };
  if (m_Calls.empty() || !fitsInto(m_Calls.back())) m_Calls.push_back({.isMixed = isMixed});
  uint8_t slot = Drawing::OwnTexture;
  if (drawing.texture) {
    auto& textures = m_Calls.back().textures;
    auto known = std::ranges::find(textures, drawing.texture);
    // Slots count on from OwnTexture, which is 2: a call's third texture gets 4 and is read as
    // "texture4".
    slot += uint8_t(known - textures.begin());
    if (known == textures.end()) textures.push_back(drawing.texture);
  }
  size_t first = m_Vertices.size();
  m_Vertices.insert(m_Vertices.end(), drawing.vertices.begin(), drawing.vertices.end());
  // Only the copies are changed, so a drawing can be added again to another painting.
  if (slot != Drawing::OwnTexture)
    for (size_t i = first; i < m_Vertices.size(); i++)
      if (m_Vertices[i].texture == Drawing::OwnTexture) m_Vertices[i].texture = slot;
  m_Calls.back().end = m_Vertices.size();
}

void Painting::upload() {
  // This is so at the first upload and again after the graphics card was lost.
  if (!m_Format) {
    m_Format.make();
    m_Buffer.make();
    m_Order.make();
    // The new index buffer is empty, so it must be filled again below even if the number of pieces
    // hasn't grown.
    m_OrderLength = 0;
    glBindVertexArray(m_Format);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_Order);
    // The four numbers at radius take in edge, softness and arc, and the four bytes at texture
    // take in corners, kind and pattern. These members must stay side by side in Vertex.
    describeVertices(sizeof(Vertex), {{2, GL_FLOAT, offsetof(Vertex, position)},
                                      {2, GL_FLOAT, offsetof(Vertex, local)},
                                      {2, GL_FLOAT, offsetof(Vertex, uv)},
                                      {2, GL_FLOAT, offsetof(Vertex, half)},
                                      {4, GL_FLOAT, offsetof(Vertex, radius)},
                                      {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                                      {4, GL_UNSIGNED_BYTE, offsetof(Vertex, edgeColor)},
                                      {4, GL_UNSIGNED_BYTE, offsetof(Vertex, texture), true}});
  }
  glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(m_Vertices.size() * sizeof(Vertex)), m_Vertices.data(), GL_DYNAMIC_DRAW);
  if (size_t pieces = m_Vertices.size() / 4; pieces > m_OrderLength) {
    // Twice what is needed, so that a growing painting seldom comes here: 100 pieces make indices
    // for 200.
    m_OrderLength = pieces * 2;
    std::vector<uint32_t> order;
    for (uint32_t i = 0; i < m_OrderLength; i++)
      for (uint32_t corner : {0u, 1u, 2u, 2u, 3u, 0u}) order.push_back(i * 4 + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(order.size() * 4), order.data(), GL_STATIC_DRAW);
  }
  m_IsUploaded = true;
}

void Painting::show(const Projection& projection) {
  if (m_Vertices.empty()) return;
  // The index buffer's binding belongs to the vertex array, so this must come before upload(),
  // which may refill that buffer.
  glBindVertexArray(m_Format);
  if (!m_IsUploaded || !m_Format) upload();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_SCISSOR_TEST);
  glEnable(GL_BLEND);
  // This blending expects colours that are already multiplied by their alpha.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  GlyphSheet::bind(0);
  static constexpr const char* SLOTS[] = {"texture2", "texture3", "texture4", "texture5", "texture6", "texture7"};
  size_t first = 0;
  for (const Call& call : m_Calls) {
    const std::string words = call.isMixed ? "MIXED " : "";
    Shader& shader = Shader::get("Interface", call.textures.empty() ? words : words + "TEXTURES");
    shader.use();
    shader.set("projection", projection);
    shader.setTexture("glyphs", 0);
    for (size_t i = 0; i < call.textures.size(); i++) {
      call.textures[i]->bind(int(i) + 1);
      shader.setTexture(SLOTS[i], int(i) + 1);
    }
    // Four vertices make six indices of four bytes. A call from vertex 16 to 40 draws 36 indices,
    // beginning at byte 96.
    glDrawElements(GL_TRIANGLES, GLsizei((call.end - first) / 4 * 6), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(first / 4 * 6 * 4));
    first = call.end;
  }
  glBindVertexArray(0);
}

}  // namespace engine
