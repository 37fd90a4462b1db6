#include "engine/world/Sight.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/pictures/GpuThing.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/OpenGL.h"
#include "engine/world/Packed.h"

namespace engine {
namespace {
constexpr size_t ROW_WIDTH = 1024;      // of the texture that holds the joints' matrices
constexpr int PLACES = 0, SHADOWS = 1;  // texture units

struct SightBuffers : Component {  // one for the program: each camera fills it anew
  GpuThing places{GpuThing::Texture}, instances{GpuThing::Buffer};
  const Sight* latest = nullptr;  // whose bodies the buffers hold
};
COMPONENT(SightBuffers)
SightBuffers& buffers() {
  auto& known = onlyOne<SightBuffers>();
  if (!known.places) {
    known.places.make();
    known.instances.make();
  }
  return known;
}
}  // namespace

Vector3 Sight::toSun() {
  static const Vector3 direction = normalized(Vector3{-0.55f, 1.0f, -0.45f});
  return direction;
}

void Sight::begin(Vector3 eye, bool isMenu) {
  m_Eye = eye;
  m_IsMenu = isMenu;
  m_Rows.clear();
  m_Entries.clear();
  flats.clear();
}

// The material that a part is drawn with; null: the part isn't drawn. If the whole body is see-through, as a ghost is,
// its parts of glass are left out: spectacles would hide the face behind them.
static const Material* materialOf(const Mesh::Part& part, const Material& body) {
  const Material* own = part.material.get();
  if (own && body.isClear()) return own->isClear() ? nullptr : &body;
  return own ? own : &body;
}

void Sight::add(Mesh& mesh, const Material& material, const Ink& ink, std::span<const Matrix> places,
                const Material::Values* own) {
  auto first = uint32_t(m_Rows.size() / 12);
  for (const Matrix& m : places)
    m_Rows.insert(m_Rows.end(),
                  {m.x.x, m.y.x, m.z.x, m.origin.x, m.x.y, m.y.y, m.z.y, m.origin.y, m.x.z, m.y.z, m.z.z, m.origin.z});
  const Instance instance{first, packed(ink.color), packed(ink.outline), packed(ink.cover)};
  for (const Mesh::Part& part : mesh.parts()) {
    const Material* look = part.notInMenus && m_IsMenu ? nullptr : materialOf(part, material);
    if (!look) continue;
    float depth = look->isClear() && !places.empty() ? -(places[0].origin - m_Eye).squaredLength() : 0;
    m_Entries.push_back({look->order(), look->isClear(), depth, look, own, &mesh, &part, instance});
  }
}

void Sight::arrange() {
  std::sort(m_Entries.begin(), m_Entries.end(), [](const Entry& a, const Entry& b) {
    return std::tie(a.order, a.isClear, a.depth, a.material, a.own, a.mesh, a.part, a.instance.firstPlace) <
           std::tie(b.order, b.isClear, b.depth, b.material, b.own, b.mesh, b.part, b.instance.firstPlace);
  });
  m_Instances.clear();
  m_Calls.clear();
  for (const Entry& entry : m_Entries) {
    if (m_Calls.empty() || m_Calls.back().material != entry.material || m_Calls.back().own != entry.own ||
        m_Calls.back().part != entry.part)
      m_Calls.push_back({entry.material, entry.own, entry.mesh, entry.part, m_Instances.size(), 0});
    m_Calls.back().count++;
    m_Instances.push_back(entry.instance);
  }
  flats.arrange();
  m_IsUploaded = false;
}

int Sight::triangleCount(bool ofFigures) const {
  size_t count = 0;
  for (const Call& call : m_Calls)
    if (!ofFigures || call.mesh->joints().size() > 1) count += call.part->count / 3 * call.count;
  return int(count);
}

void Sight::upload() {
  glActiveTexture(GL_TEXTURE0 + PLACES);
  glBindTexture(GL_TEXTURE_2D, buffers().places);
  if (std::exchange(buffers().latest, this) == this && m_IsUploaded) return;
  m_IsUploaded = true;
  size_t height = std::max<size_t>(1, (m_Rows.size() / 4 + ROW_WIDTH - 1) / ROW_WIDTH);
  m_Rows.resize(height * ROW_WIDTH * 4);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, ROW_WIDTH, GLsizei(height), 0, GL_RGBA, GL_FLOAT, m_Rows.data());
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  glBindBuffer(GL_ARRAY_BUFFER, buffers().instances);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(m_Instances.size() * sizeof(Instance)), m_Instances.data(), GL_STREAM_DRAW);
}

void Sight::draw(const Eye& eye, Part part, bool isClear, std::span<const Call> calls) {
  bool isOnlyOutlined = part == Part::Outlines || eye.instead;
  const Call* last = nullptr;  // calls of one material follow each other
  for (const Call& call : calls) {
    if (call.material->isClear() != isClear || (isOnlyOutlined && !call.material->isOutlined())) continue;
    if (part == Part::Depths && call.material->isGround()) continue;
    if (part == Part::Surfaces && call.material->isLight()) continue;
    if (!last || last->material != call.material || last->own != call.own) use(call, eye, part);
    last = &call;
    call.mesh->bind();
    glBindBuffer(GL_ARRAY_BUFFER, buffers().instances);
    glEnableVertexAttribArray(5);
    glVertexAttribIPointer(5, 4, GL_UNSIGNED_INT, sizeof(Instance),
                           reinterpret_cast<void*>(call.first * sizeof(Instance)));
    glVertexAttribDivisor(5, 1);
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(call.part->count), GL_UNSIGNED_INT,
                            reinterpret_cast<void*>(call.part->first * sizeof(uint32_t)), GLsizei(call.count));
  }
}

void Sight::use(const Call& call, const Eye& eye, Part part) {
  const Material* material = call.material;
  Material changed;
  auto change = [&](const Material& base, const Material::Values& values) {
    changed = base;
    for (auto& [name, value] : values) changed.set(name, value);
    material = &changed;
  };
  if (eye.instead) change(*eye.instead, material->values());
  if (call.own) change(*material, *call.own);
  Shader& shader = material->use(part == Part::Outlines ? "OUTLINE" : part == Part::Depths ? "SHADOW" : "");
  shader.set("projection", eye.projection);
  shader.setTexture("places", PLACES);
  if (part == Part::Outlines) shader.set("pixel", eye.pixel);
  if (part == Part::Outlines || part == Part::Depths) return;
  shader.setTexture("shadows", SHADOWS);
  shader.set("eye", Color{eye.position.x, eye.position.y, eye.position.z, eye.shadows ? 1.f : 0.f});
  shader.set("safeCircle", eye.safeCircle);
  shader.set("time", float(std::fmod(Time::now(), 1000)));
  shader.set("toSun", Color{toSun().x, toSun().y, toSun().z, 0});
  shader.set("shadowProjection", eye.shadowProjection);
}

std::span<const Sight::Call> Sight::callsFrom(int order) const {
  return {std::ranges::find_if(m_Calls, [order](const Call& call) { return call.material->order() >= order; }),
          m_Calls.end()};
}

void Sight::showSolid(const Eye& eye, std::span<const Call> calls) {
  draw(eye, Part::Bodies, false, calls);
  glCullFace(GL_FRONT);  // shows the outline: the far side of a slightly larger body, seen around it
  draw(eye, Part::Outlines, false, calls);
  glCullFace(GL_BACK);
}

void Sight::showClear(const Eye& eye) {
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);  // first only depths, so that a ghost hides its own far side
  draw(eye, Part::Surfaces, true, m_Calls);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  draw(eye, Part::Bodies, true, m_Calls);
}

void Sight::show(const Eye& eye) {
  // Materials of the order OVER_GROUND or higher are drawn over signs on the ground. Those of the order OVER_EFFECTS or
  // higher also have their outlines drawn over effects.
  constexpr int OVER_GROUND = 2, OVER_EFFECTS = 3;
  upload();
  glActiveTexture(GL_TEXTURE0 + SHADOWS);
  glBindTexture(GL_TEXTURE_2D, eye.shadows);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
  glEnable(GL_CULL_FACE);
  glFrontFace(GL_CW);  // the world is left-handed
  glCullFace(GL_BACK);
  if (eye.instead) {
    for (bool isClear : {false, true}) draw(eye, Part::Bodies, isClear, m_Calls);
  } else {
    // Fighters are drawn after the signs on the ground (flats), or the signs would cover the fighters' feet.
    const std::span<const Call> fighters = callsFrom(OVER_GROUND);
    showSolid(eye, std::span(m_Calls).first(m_Calls.size() - fighters.size()));
    flats.show(eye.projection, true);
    showSolid(eye, fighters);
    flats.show(eye.projection, false);  // before see-through bodies, whose depths would hide what lies behind them
    showClear(eye);
    glCullFace(GL_FRONT);
    draw(eye, Part::Outlines, false, callsFrom(OVER_EFFECTS));  // these outlines are seen in front of all effects
  }
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glBindVertexArray(0);
  glActiveTexture(GL_TEXTURE0);
}

void Sight::showDepths(const Projection& projection) {
  upload();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  draw({projection, {}, {}, 0, 0}, Part::Depths, false, m_Calls);
  glBindVertexArray(0);
}

}  // namespace engine
