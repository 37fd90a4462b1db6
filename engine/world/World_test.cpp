#include <doctest/doctest.h>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/world/Camera.h"
#include "engine/world/MeshReader.h"
#include "engine/world/Model.h"
#include "engine/world/Polyhedron.h"

using namespace engine;

TEST_CASE("shapes are closed, seen from outside, and as large as they say") {
  struct Case {
    std::string name;
    Polyhedron shape;
    float volume;
  } cases[] = {
      {"box", Polyhedron::box({2, 3, 4}, 0), 24},
      {"box with cut edges", Polyhedron::box({2, 3, 4}, 0.1f), 23.8f},
      {"cylinder", Polyhedron::lathe({{0, 0}, {1, 0}, {1, 2}, {0, 2}}, 64), 6.27f},
      {"the same, given from above", Polyhedron::lathe({{0, 2}, {1, 2}, {1, 0}, {0, 0}}, 64), 6.27f},
      {"slab", Polyhedron::slab({{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}, 0.5f, 0.05f), 2},
  };
  for (const Case& known : cases) {
    const Polyhedron& shape = known.shape;
    CAPTURE(known.name);
    CHECK(shape.volume() == doctest::Approx(known.volume).epsilon(0.01));
    std::map<std::pair<size_t, size_t>, int> edges;  // the triangles pass each edge once in each direction
    auto place = [&](uint32_t point) {
      return size_t(std::find(shape.points.begin(), shape.points.end(), shape.points[point]) - shape.points.begin());
    };
    for (auto& t : shape.triangles)
      for (size_t i = 0; i < 3; i++) edges[{place(t[i]), place(t[(i + 1) % 3])}]++;
    int open = 0;
    for (auto& [edge, count] : edges) open += count != 1 || !edges.contains({edge.second, edge.first});
    CHECK(open == 0);
  }
}

TEST_CASE("a camera's places lead to the world and back, with and without perspective") {
  Engine engine;
  Screen::get().resize(400, 800);
  Object& object = Object::create("Eye");
  auto& camera = object.add<Camera>();
  object.setLocalPosition({3, 10, -5});
  object.setLocalRotation(Quaternion::degrees({50, 20, 0}));
  for (float halfHeight : {0.f, 4.f}) {
    camera.setHalfHeight(halfHeight);
    camera.look();
    Vector3 point{4, 1, 1};
    CHECK((camera.fromView(camera.toView(point)) - point).length() < 0.01f);
    Vector3 pixel = camera.toPixel(point);
    Ray ray = camera.rayAt(pixel.xy());
    CHECK((*ray.atHeight(1) - point).length() < 0.01f);
    CHECK(camera.sees(point));
    CHECK_FALSE(camera.sees(object.world().point({0, 0, -3})));
    CHECK_FALSE(camera.sees({40, 0, 0}, 1));
  }
}

TEST_CASE("a missing mesh is named once, and something striking is seen instead") {
  Engine engine;
  std::vector<std::string> errors;
  int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { errors.emplace_back(text); });
  auto& model = Object::create("Thing").add<Model>();
  for (int i = 0; i < 3; i++) model.setMesh("no-such-mesh");
  model.setMaterial("no-such-material");
  removeLogListener(listener);
  REQUIRE(errors.size() == 2);
  CHECK(errors[0].find("no-such-mesh") != std::string::npos);
  CHECK(model.mesh()->vertices().size() > 8);
  CHECK(model.material()->color("_Color") == Color{1, 64 / 255.f, 1});
}

TEST_CASE("equal models are drawn in one call; one that asks for its own material leaves the others as they are") {
  Engine engine;
  auto& camera = Object::create("Eye").add<Camera>();
  std::vector<Model*> models;
  for (int i = 0; i < 10; i++) {
    models.push_back(&Object::create("Thing").add<Model>());
    models.back()->setMesh("missing");
    models.back()->object().setLocalPosition({0, 0, 10 + float(i)});
  }
  CHECK(camera.look().callCount() == 1);
  models[3]->ownMaterial().set("_Color", Color{1, 0, 0});
  models[3]->ownMaterial().setShader("Toon Alpha");
  CHECK(models[3]->material()->color("_Color") == Color{1, 0, 0});
  CHECK(models[4]->material()->color("_Color") == Color{});
  CHECK(camera.look().callCount() == 2);
  models[5]->object().setLayer(18);
  camera.setLayers(1 << 18);
  CHECK(camera.look().callCount() == 1);
}

namespace {
std::shared_ptr<Mesh> meshOf(std::string_view text) {
  return readMesh({"Test.meshes", parseTree(text, [](int, const std::string&) { FAIL("can't be parsed"); })[0]});
}
}  // namespace

TEST_CASE("a mesh is what its text says: shapes on joints, mirrored limbs, colours by name") {
  auto mesh = meshOf(
      "thing cloth=#00ff00\n"
      "  Arm at=1,2,0 size=2 mirrored\n"
      "    box 0.2x0.4x0.2 at=0.1,-0.2,0 color=cloth-cloth*0.5 bevel=0\n"
      "    Hand at=0,-0.5,0\n"
      "      ball 0.1 times=2 step=0,0,1\n");
  REQUIRE(mesh->joints().size() == 5);
  auto place = [&](std::string_view name) {
    for (size_t i = 0; i < 5; i++)
      if (mesh->joints()[i].name == name) return mesh->restPlaces()[i].origin;
    return Vector3{-99, 0, 0};
  };
  CHECK(place("ArmR") == Vector3{1, 2, 0});
  CHECK(place("ArmL") == Vector3{-1, 2, 0});
  CHECK(place("HandL") == Vector3{-1, 1, 0});  // the arm is larger, so its hand hangs lower
  CHECK((mesh->high() - Vector3{1.4f, 2, 1.05f}).length() < 0.01f);
  CHECK((mesh->low() - Vector3{-1.4f, 0.95f, -0.2f}).length() < 0.01f);  // the arm's size=2 doesn't enlarge the hand
  CHECK(mesh->vertices()[0].color == 0xff008000);                        // the shape's lower end is darker
}

TEST_CASE("mistakes in a mesh are named with file and line, and the rest is seen") {
  std::vector<std::string> errors;
  int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { errors.emplace_back(text); });
  auto mesh = meshOf(
      "thing\n  box 1 bevel=0\n  bax 1\n  ball 1 colour=#fff\n  box 1 color=no-such-colour\n  box 1 material=None\n");
  removeLogListener(listener);
  REQUIRE(errors.size() == 4);
  CHECK(errors[0].starts_with("Test.meshes:3: bax"));
  CHECK(errors[1].starts_with("Test.meshes:4: ball"));
  CHECK(errors[2].starts_with("Test.meshes:5: box"));
  CHECK(errors[3].starts_with("Test.meshes:6: box: there is no material None"));
  CHECK(mesh->order().size() == 36);
}

TEST_CASE("parts keep their own material, but ghosts have no glasses; menus leave out what is for matches only") {
  Engine engine;
  auto& camera = Object::create("Eye").add<Camera>();
  auto& hero = Object::create("Hero").add<Model>();
  hero.object().setLocalPosition({0, 0, 10});
  hero.setMesh(
      meshOf("thing\n  box 1 bevel=0\n  box 1 bevel=0 material=Glass\n  box 1 bevel=0 material=Studio\n"
             "  box 1x5x1 notInMenus\n"));
  CHECK(hero.mesh()->high().y == 0.5f);
  struct Case {
    std::string material;
    bool isMenu;
    int parts;
  };
  for (const Case& known : {Case{"Toon", false, 4}, {"Toon", true, 3}, {"Ghost", false, 3}, {"Ghost", true, 2}}) {
    CAPTURE(known.material);
    CAPTURE(known.isMenu);
    hero.setMaterial(known.material);
    camera.setTarget(known.isMenu ? std::make_shared<RenderTexture>(8, 8) : nullptr);
    CHECK(camera.look().callCount() == known.parts);
  }
}

TEST_CASE("in another size a mesh keeps its edges") {
  auto own = Mesh::get("platform"), wide = Mesh::get("platform", {12, 2, 6});
  CHECK((wide->high() - wide->low() - Vector3{12, 2, 6}).length() < 0.02f);
  auto trim = [](const Mesh& mesh) {  // how wide the edge is: from the outer side to where the flat top begins
    float inner = 0;
    for (auto& v : mesh.vertices())
      if (v.position.y > mesh.high().y - 0.01f) inner = std::max(inner, v.position.x);
    return mesh.high().x - inner;
  };
  CHECK(trim(*wide) == doctest::Approx(trim(*own)).epsilon(0.02));
  CHECK(Mesh::get("platform", {12, 2, 6}) == wide);
}

TEST_CASE("a ray meets the nearest box, turned and stretched as its model is, on the layers that count") {
  Engine engine;
  auto add = [](Vector3 at, Vector3 turn, Vector3 scale) {
    auto& model = Object::create("Thing").add<Model>();
    model.setMesh(meshOf("thing\n  box 1 bevel=0\n"));
    model.object().setLocalPosition(at);
    model.object().setLocalRotation(Quaternion::degrees(turn));
    model.object().setLocalScale(scale);
    return &model;
  };
  Model* far = add({0, 0, 9}, {}, {1, 1, 1});
  Model* near = add({0, 0, 5}, {0, 45, 0}, {4, 1, 1});
  near->object().setLayer(18);
  struct Case {
    Ray ray;
    uint32_t layers;
    Model* met;
    float distance;
  } cases[] = {
      {{{0, 0, 0}, {0, 0, 1}}, ~0u, near, 5 - std::sqrt(0.5f)},
      {{{0, 0, 0}, {0, 0, 1}}, ~(1u << 18), far, 8.5f},
      {{{-1.2f, 0, 0}, {0, 0, 1}}, ~0u, near, 6.2f - std::sqrt(0.5f)},  // the box's left end lies farther away
      {{{0, 0.6f, 0}, {0, 0, 1}}, ~0u, nullptr, 0},
      {{{0, 0, 0}, {0, 0, -1}}, ~0u, nullptr, 0},  // both boxes lie behind the ray
      {{{0, 0, 9}, {0, 0, 1}}, ~0u, far, 0},       // the ray begins inside the box
  };
  for (const Case& known : cases) {
    CAPTURE(known.distance);
    auto hit = known.ray.first(known.layers);
    CHECK(hit.what == known.met);
    CHECK(hit.distance == doctest::Approx(known.distance));
  }
  near->object().setActive(false);
  CHECK(cases[0].ray.first().what == far);
}
