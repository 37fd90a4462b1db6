#include "engine/world/MeshImage.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/interface/Canvas.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/Painting.h"
#include "engine/world/Sight.h"

namespace engine {

COMPONENT(MeshImage)

namespace {
// Pictures that no image shows any more are kept until they have more pixels than this in all. Then all of them are
// freed.
constexpr int MOST_UNSEEN = 1 << 19;

struct MeshPictures : Component {
  std::map<std::string, std::shared_ptr<RenderTexture>> known;

  void giveUpUnseen() {
    const auto isUnseen = [](const auto& picture) { return picture.second.use_count() == 1; };
    int pixels = 0;
    for (const auto& picture : known)
      if (isUnseen(picture)) pixels += picture.second->width() * picture.second->height();
    if (pixels > MOST_UNSEEN) std::erase_if(known, isUnseen);
  }
};
COMPONENT(MeshPictures)

struct Cut {  // the part of the mesh in the picture
  Vector3 middle;
  Vector2 half;
};

// Hair or a hat that the upper edge would cut off widens the cut, and moves it up.
Cut cutOfFace(const Mesh& mesh, size_t head, const Matrix& place, Quaternion eye, Vector2 shape) {
  constexpr float HALF = 0.62f, ABOVE = 0.05f;
  const Vector3 middle = place.point({0, 0.26f, 0});
  float top = 0;
  for (auto& vertex : mesh.vertices())
    if (vertex.joint == head && !vertex.notInMenus)
      top = std::max(top, (eye.inverse() * (place.point(vertex.position) - middle)).y);
  const float missing = std::max(top + ABOVE - HALF, 0.f), wider = missing / 3;
  return {middle + eye * Vector3{0, missing - wider, 0}, shape * (HALF + wider)};
}

// What a picture shows of a mesh: the face or, where there is none, all of it. `places` are those of the mesh's joints.
Cut cutOf(const Mesh& mesh, const std::vector<Matrix>& places, Quaternion eye, Vector2 shape, bool isWhole) {
  for (size_t i = 0; i < places.size() && !isWhole; i++)
    if (mesh.joints()[i].name == "Head") return cutOfFace(mesh, i, places[i], eye, shape);
  Vector3 low{1e9f, 1e9f, 0}, high{-1e9f, -1e9f, 0};
  for (auto& vertex : mesh.vertices()) {
    if (vertex.notInMenus) continue;
    Vector3 p = eye.inverse() * places[vertex.joint].point(vertex.position);
    low = {std::min(low.x, p.x), std::min(low.y, p.y), 0};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), 0};
  }
  Vector2 half = (high - low).xy() / 2;
  return {eye * ((low + high) / 2), shape * (std::max(half.x / shape.x, half.y / shape.y) * 1.05f)};
}

void paint(RenderTexture& target, Mesh& mesh, float yaw, float tilt, bool isWhole, Color outline) {
  constexpr float DISTANCE = 20;
  std::vector<Matrix> places;
  for (const Matrix& rest : mesh.restPlaces())
    places.push_back(Matrix::place({}, Quaternion::about(Vector3::up(), yaw), Vector3::one()) * rest);
  Quaternion turn = Quaternion::degrees({tilt, 0, 0});
  Cut cut = cutOf(mesh, places, turn, {float(target.width()) / float(target.height()), 1}, isWhole);
  Vector3 eye = cut.middle + turn * Vector3{0, 0, -DISTANCE};
  Projection flat = Projection::flat(-cut.half, cut.half);
  flat.columns[10] = 1 / DISTANCE;
  flat.columns[14] = -1;
  auto material = Material::get("Toon");
  Sight sight;
  sight.begin(eye, true);
  sight.add(mesh, *material, {{}, outline}, places);
  sight.arrange();
  target.begin();
  sight.show({flat * Projection::of(Matrix::place(eye, turn, Vector3::one()).inverse()),
              {},
              eye,
              2 * cut.half.y / float(target.height())});
  target.end();
  target.finish();
}
}  // namespace

void MeshImage::setMesh(std::string_view name) {
  if (m_Mesh == name) return;  // a match sets the same faces again and again
  m_Mesh = name;
  if (isActive()) refresh();
}

void MeshImage::setDetail(float detail) {
  if (std::exchange(m_Detail, detail) != detail && isActive()) refresh();
}

void MeshImage::onCreated() {
  // After these events the picture is gone, or has too few pixels.
  for (Event<>* event : {&Screen::get().graphicsLost, &Screen::get().resized})
    event->add(this, [this] {
      if (isActive()) refresh();
    });
}

void MeshImage::onEnabled() {
  Image::onEnabled();
  refresh();
}

void MeshImage::onResized() {
  Image::onResized();
  if (isActive()) refresh();
}

void MeshImage::refresh() {
  const Canvas* canvas = object().above<Canvas>();
  Vector2 size = object().rect()->size();
  if (m_Mesh.empty()) return setTexture(nullptr);
  if (!canvas || !Painting::isPossible() || size.x <= 0 || size.y <= 0) return;
  // The picture's height is the next larger power of two, so that images of similar sizes share one.
  float height = 32;
  while (height < size.y * canvas->unit() * m_Detail && height < 1024) height *= 2;
  int width = std::clamp(int(height * size.x / size.y), 8, 2048);
  std::string key = m_Mesh;
  for (float part : {height, float(width), m_Yaw, m_Tilt, float(m_IsWhole), m_Outline.r, m_Outline.g, m_Outline.b})
    key += " " + std::to_string(part);
  auto& pictures = onlyOne<MeshPictures>();
  pictures.giveUpUnseen();
  auto& texture = pictures.known[key];
  if (!texture) texture = std::make_shared<RenderTexture>(width, int(height), RenderTexture::Edges::Smooth);
  if (!texture->isOnCard()) paint(*texture, *Mesh::get(m_Mesh), m_Yaw, m_Tilt, m_IsWhole, m_Outline);
  setTexture(texture);
}

}  // namespace engine
