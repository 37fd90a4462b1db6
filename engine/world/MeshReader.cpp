#include "engine/world/MeshReader.h"

#include <numbers>
#include <stdexcept>

#include "engine/world/Material.h"
#include "engine/world/Packed.h"
#include "engine/world/Polyhedron.h"

namespace engine {
namespace {
using Colors = std::map<std::string, std::string, std::less<>>;

// What a shape's line may say.
struct Settings {
  Vector3 size{1, 1, 1}, at;
  Quaternion turn;
  std::string color = "#ffffff";  // #fff, or from top to bottom #fff-#ccc; shirt*0.8: the mesh's colour shirt, darker
  float bevel = 0.04f;            // how far edges are cut off
  Vector2 top{1, 1};              // width of the upper end in x and z, in parts of the lower one's
  Vector2 lean;                   // how much further the upper end lies in x and z
  float bend = 0;                 // how far the middle is pushed forward
  int sides = 12;                 // number of sides of round shapes
  float rough = 0;                // how far its points are moved at random: for stones and leaves
  float edge = 0;                 // edges that turn by more degrees than this look sharp; 0: as is usual for the shape
  float from = 0, to = 1;         // the part of a ball's height that is there
  float square = 2;               // a ball's corners: 2 is round, 4 a pebble, 8 almost a box
  float glow = 0, shine = 0;      // glow: shines by itself; shine: reflects the sun
  std::string material;           // its own, whatever the rest of the mesh is drawn with
  bool notInMenus = false;        // is seen in matches only
  bool isMirrored = false;        // once more on the other side of x = 0
  int around = 1;                 // number of copies, turned around the y axis of their joint
  int times = 1;                  // number of copies, each a step further
  Vector3 step;
  std::vector<Vector2> points;
};

void read(const Value& from, std::vector<Vector2>& to) {
  to.resize(from.items.size());
  for (size_t i = 0; i < to.size(); i++) engine::read(from.items[i], to[i]);
}
void readOneOrTwo(const Value& from, Vector2& to) {
  auto n = readNumbers(from, 1, 2);
  to = {n[0], n.back()};
}

void readSize(const Value& from, Vector3& size) {
  auto n = readNumbers(from, 1, 3);
  size = n.size() == 1   ? Vector3{n[0], n[0], n[0]}
         : n.size() == 2 ? Vector3{n[0], n[1], n[0]}
                         : Vector3{n[0], n[1], n[2]};
}

void readMaterial(const Value& from, std::string& to) {
  if (!Recipes::find(".materials", from.text)) throw std::runtime_error("there is no material " + from.text);
  to = from.text;
}

bool readSetting(const TreeNode::Word& word, Settings& s) {
  const auto& [key, value, line] = word;
  if (key.empty() && value.text == "mirrored") s.isMirrored = true;
  else if (key.empty() && value.text == "notInMenus") s.notInMenus = true;
  else if (key.empty() || key == "size") readSize(value, s.size);
  else if (key == "at") engine::read(value, s.at);
  else if (key == "turn") engine::read(value, s.turn);
  else if (key == "color") s.color = value.text;
  else if (key == "bevel") engine::read(value, s.bevel);
  else if (key == "top") readOneOrTwo(value, s.top);
  else if (key == "lean") readOneOrTwo(value, s.lean);
  else if (key == "bend") engine::read(value, s.bend);
  else if (key == "sides") s.sides = int(readInteger(value, 3, 64));
  else if (key == "rough") engine::read(value, s.rough);
  else if (key == "edge") engine::read(value, s.edge);
  else if (key == "from") engine::read(value, s.from);
  else if (key == "to") engine::read(value, s.to);
  else if (key == "square") engine::read(value, s.square);
  else if (key == "glow") engine::read(value, s.glow);
  else if (key == "shine") engine::read(value, s.shine);
  else if (key == "material") readMaterial(value, s.material);
  else if (key == "around") s.around = int(readInteger(value, 1, 100));
  else if (key == "times") s.times = int(readInteger(value, 1, 100));
  else if (key == "step") engine::read(value, s.step);
  else if (key == "points") read(value, s.points);
  else return false;
  return true;
}

Color mixedColor(std::string_view text, const Colors& colors, int depth = 0) {
  size_t star = text.find('*');
  std::string name(text.substr(0, star));
  float factor = 1;
  if (star != text.npos) engine::read(Value{Value::Kind::Word, std::string(text.substr(star + 1)), {}, {}}, factor);
  Color color;
  auto own = colors.find(name);
  if (own != colors.end() && depth < 8) color = mixedColor(own->second, colors, depth + 1);
  else engine::read(Value{Value::Kind::Word, name, {}, {}}, color);
  return {std::min(1.f, color.r * factor), std::min(1.f, color.g * factor), std::min(1.f, color.b * factor), color.a};
}

std::string written(Color c) {
  char text[10];
  std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", packed(c.r), packed(c.g), packed(c.b), packed(c.a));
  return text;
}

Polyhedron ball(const Settings& s) {
  std::vector<Vector2> profile;
  int rings = std::max(3, s.sides / 2);
  for (int i = 0; i <= rings; i++) {
    // A whole ball has its rings at equal angles, so that the poles look round; a part of a ball, at equal heights.
    float height = std::lerp(s.from, s.to, float(i) / float(rings)) * 2 - 1;
    float angle = std::asin(std::clamp(height, -1.f, 1.f));
    if (s.from <= 0 && s.to >= 1) angle = (float(i) / float(rings) - 0.5f) * std::numbers::pi_v<float>;
    profile.push_back({std::cos(angle) / 2, std::sin(angle) / 2});
  }
  if (s.from > 0) profile.insert(profile.begin(), {0, profile.front().y});
  if (s.to < 1) profile.push_back({0, profile.back().y});
  Polyhedron shape = Polyhedron::lathe(profile, s.sides);
  for (Vector3& p : shape.points) {
    auto power = [&](float v) { return std::pow(std::abs(v) * 2, s.square); };
    float distance = std::pow(power(p.x) + power(p.y) + power(p.z), 1 / s.square);
    if (s.square != 2 && distance > 0) p = p * (2 * p.length() / distance);
  }
  return shape;
}

Polyhedron tube(const Settings& s) {
  float width = std::max(s.size.x, s.size.z), cut = std::min({s.bevel, width * 0.49f, s.size.y * 0.49f});
  float x = cut / width, y = cut / s.size.y;
  return Polyhedron::lathe(
      {{0, -0.5f}, {0.5f - x, -0.5f}, {0.5f, -0.5f + y}, {0.5f, 0.5f - y}, {0.5f - x, 0.5f}, {0, 0.5f}}, s.sides);
}

bool isShape(std::string_view name) {
  return name == "box" || name == "ball" || name == "tube" || name == "lathe" || name == "slab";
}

// Makes the shape around 0,0,0, in the size that `s` gives. addShape() moves it to its place.
Polyhedron makeShape(const std::string& name, const Settings& s) {
  if (name == "box") return Polyhedron::box(s.size, s.bevel);
  if (name != "ball" && name != "tube" && s.points.size() < 3) throw std::runtime_error("needs three points or more");
  if (name == "slab") {
    auto outline = s.points;
    for (Vector2& p : outline) p = p * s.size.xy();
    return Polyhedron::slab(outline, s.size.z, s.bevel);
  }
  Polyhedron shape = name == "ball" ? ball(s) : name == "tube" ? tube(s) : Polyhedron::lathe(s.points, s.sides);
  for (Vector3& p : shape.points) p = p * s.size;
  return shape;
}

float chance(Vector3 p, float seed) {  // -1..1, the same for the same place
  float n = std::sin(dot(p, Vector3{12.9898f, 78.233f, 37.719f}) + seed) * 43758.5453f;
  return (n - std::floor(n)) * 2 - 1;
}

void deform(Polyhedron& shape, const Settings& s) {
  float low = 0, high = 0;
  for (Vector3 p : shape.points) {
    low = std::min(low, p.y);
    high = std::max(high, p.y);
  }
  for (Vector3& p : shape.points) {
    float t = high > low ? (p.y - low) / (high - low) : 0;
    p.x = p.x * mix(1.0f, s.top.x, t) + s.lean.x * t;
    p.z = p.z * mix(1.0f, s.top.y, t) + s.lean.y * t + s.bend * (1 - (2 * t - 1) * (2 * t - 1));
    if (s.rough > 0) p += Vector3{chance(p, 0), chance(p, 1), chance(p, 2)} * s.rough;
  }
}

class MeshReader {
 public:
  explicit MeshReader(const Recipe& recipe, float detail, int depth = 0) : m_Detail(detail), m_Depth(depth) {
    take(recipe, 0);
  }

  std::shared_ptr<Mesh> build() {
    for (size_t i = 0; i < m_Parts.size(); i++) {
      const Part& part = m_Parts[i];
      Vector3 scale = part.parent < 0 ? Vector3::one() : m_Parts[size_t(part.parent)].size;
      m_Joints.push_back({part.name, part.parent, part.at * scale * m_Scale});
      for (auto& [recipe, node] : part.shapes)
        recipe->attempt(node->line, node->name, [&, line = node] { addLine(*line, uint8_t(i)); });
    }
    if (m_Stands) stand();
    std::vector<Mesh::Part> parts;
    std::vector<uint32_t> order;
    for (auto& [dress, corners] : m_Orders) {
      parts.push_back({dress.material.empty() ? nullptr : Material::get(dress.material), dress.notInMenus, order.size(),
                       corners.size()});
      order.insert(order.end(), corners.begin(), corners.end());
    }
    m_Vertices.shrink_to_fit();  // meshes are kept, so they shouldn't hold spare memory
    order.shrink_to_fit();
    return std::make_shared<Mesh>(std::move(m_Vertices), std::move(order), std::move(m_Joints), std::move(parts));
  }

 private:
  struct Part {  // a joint and what hangs on it
    std::string name;
    int parent = -1;
    std::string side;  // L: the mirrored joint of a pair, R: the other one
    Vector3 at, size{1, 1, 1};
    std::vector<std::pair<const Recipe*, const TreeNode*>> shapes;
  };
  struct Dress {  // triangles with the same dress are drawn in one go
    std::string material;
    bool notInMenus = false;
    auto operator<=>(const Dress&) const = default;
  };

  void take(const Recipe& recipe, int depth) {
    if (depth > 8) throw std::runtime_error("a mesh is made of itself");
    if (m_Parts.empty()) m_Parts.push_back({"Root"});
    for (auto& word : recipe.node.words)  // first the meshes that it is based on, whose colours it may change
      if (word.key.empty() && word.value.text != "stands")
        recipe.attempt(word.line, recipe.node.name, [&] {
          auto base = Recipes::find(".meshes", word.value.text);
          if (!base) throw std::runtime_error("there is no mesh " + word.value.text);
          m_Bases.push_back(base);
          take(*base, depth + 1);
        });
    for (auto& word : recipe.node.words)
      if (word.key.empty()) m_Stands |= word.value.text == "stands";
      else if (word.key != "scale") m_Colors[word.key] = word.value.text;
      else recipe.attempt(word.line, recipe.node.name, [&] { engine::read(word.value, m_Scale); });
    takeLines(recipe, recipe.node, {0});
  }

  void takeLines(const Recipe& recipe, const TreeNode& node, const std::vector<int>& parts) {
    for (const TreeNode& line : node.children)
      if (!std::isupper((unsigned char)line.name[0]))
        for (int part : parts) m_Parts[size_t(part)].shapes.emplace_back(&recipe, &line);
      else takeLines(recipe, line, joints(recipe, line, parts));
  }

  // The joints that a line names: those that exist already or, if there are none, new ones below each of the `parents`.
  std::vector<int> joints(const Recipe& recipe, const TreeNode& line, const std::vector<int>& parents) {
    std::vector<int> found;
    for (size_t i = 0; i < m_Parts.size(); i++)
      if (std::string_view name = m_Parts[i].name; name == line.name || name == line.name + m_Parts[i].side)
        found.push_back(int(i));
    bool isMirrored =
        std::any_of(line.words.begin(), line.words.end(), [](auto& w) { return w.value.text == "mirrored"; });
    if (found.empty())
      for (int parent : parents)
        for (std::string side :
             isMirrored ? std::vector<std::string>{"R", "L"} : std::vector{m_Parts[size_t(parent)].side}) {
          found.push_back(int(m_Parts.size()));
          m_Parts.push_back({line.name + side, parent, side});
        }
    for (int i : found) place(recipe, line, m_Parts[size_t(i)]);
    return found;
  }

  void place(const Recipe& recipe, const TreeNode& line, Part& part) {
    for (const TreeNode::Word& word : line.words)
      recipe.attempt(word.line, line.name, [&] {
        if (word.key == "at") {
          engine::read(word.value, part.at);
          part.at.x *= part.side == "L" ? -1 : 1;
        } else if (word.key == "size") engine::read(word.value, part.size);
        else if (word.value.text == "bare") part.shapes.clear();
        else if (word.value.text != "mirrored")
          throw std::runtime_error("a joint takes at, size, mirrored and bare, not " +
                                   (word.key.empty() ? word.value.text : word.key));
      });
  }

  void addLine(const TreeNode& node, uint8_t joint) {
    Settings settings;
    Colors colors;  // if the line adds another mesh, these replace that mesh's own colours
    bool isMesh = !isShape(node.name);
    for (const TreeNode::Word& word : node.words)
      if (readSetting(word, settings)) continue;
      else if (isMesh) colors[word.key] = written(mixedColor(word.value.text, m_Colors));
      else throw std::runtime_error("a shape has no setting '" + word.key + "'");
    settings.sides = std::max(std::min(settings.sides, 5), int(std::lround(float(settings.sides) * m_Detail)));
    const Part& part = m_Parts[joint];
    float ownSide = part.side == "L" ? -1 : 1;
    for (int copy = 0; copy < settings.times; copy++)
      for (int turned = 0; turned < settings.around; turned++)
        for (float side : {1.f, -1.f}) {
          if (side < 0 && !settings.isMirrored) continue;
          Matrix place = Matrix::place(settings.at + settings.step * float(copy), settings.turn, Vector3::one());
          place = Matrix::place({}, Quaternion::about(Vector3::up(), 360.f * float(turned) / float(settings.around)),
                                Vector3::one()) *
                  place;
          place = Matrix::place({}, {}, part.size * m_Scale * Vector3{ownSide * side, 1, 1}) * place;
          if (settings.edge == 0) settings.edge = node.name == "ball" && settings.rough == 0 ? 100 : 50;
          if (isMesh) addMesh(node, settings, colors, place, joint);
          else addShape(makeShape(node.name, settings), settings, place, joint);
        }
  }

  void addShape(Polyhedron shape, const Settings& s, const Matrix& place, uint8_t joint) {
    deform(shape, s);
    float low = 1e9f, high = -1e9f;
    for (Vector3 p : shape.points) {
      low = std::min(low, p.y);
      high = std::max(high, p.y);
    }
    size_t dash = s.color.find('-');
    Color top = mixedColor(s.color.substr(0, dash), m_Colors), bottom = top;
    if (dash != s.color.npos) bottom = mixedColor(s.color.substr(dash + 1), m_Colors);
    std::vector<uint32_t> paint;
    for (Vector3& p : shape.points) {
      paint.push_back(packed(mix(bottom, top, high > low ? (p.y - low) / (high - low) : 1)));
      p = place.point(p);
    }
    shape.turnOutside();
    auto first = uint32_t(m_Vertices.size());
    auto [corners, triangles] = shape.corners(s.edge);
    auto& order = m_Orders[{s.material, s.notInMenus}];
    for (auto& corner : corners)
      m_Vertices.push_back({shape.points[corner.point], packed(corner.normal), packed(corner.away), paint[corner.point],
                            joint, packed(s.glow), packed(s.shine), s.notInMenus});
    for (auto& t : triangles)
      for (uint32_t corner : t) order.push_back(first + corner);
  }

  // Adds another mesh as a part of this one; its joints don't move by themselves.
  void addMesh(const TreeNode& node, const Settings& s, const Colors& colors, const Matrix& place, uint8_t joint) {
    auto other = Recipes::find(".meshes", node.name);
    if (!other) throw std::runtime_error("there is no such shape or mesh");
    if (m_Depth > 8) throw std::runtime_error("a mesh is made of itself");
    MeshReader reader(*other, m_Detail, m_Depth + 1);
    for (auto& [name, color] : colors) reader.m_Colors[name] = color;
    auto mesh = reader.build();
    Matrix whole = place * Matrix::place({}, {}, s.size);
    bool isMirrored = dot(whole.x, cross(whole.y, whole.z)) < 0;
    auto first = uint32_t(m_Vertices.size());
    for (Mesh::Vertex v : mesh->vertices()) {
      v.position = whole.point(mesh->restPlaces()[v.joint].point(v.position));
      for (uint32_t* direction : {&v.normal, &v.away}) {
        auto part = [&](int shift) { return float(int8_t(uint8_t(*direction >> shift))); };
        *direction = packed(normalized(whole.direction({part(0), part(8), part(16)})));
      }
      v.joint = joint;
      v.notInMenus |= s.notInMenus;
      m_Vertices.push_back(v);
    }
    for (auto& [dress, corners] : reader.m_Orders) {
      auto& order = m_Orders[{s.material.empty() ? dress.material : s.material, dress.notInMenus || s.notInMenus}];
      for (size_t i = 0; i < corners.size(); i += 3)
        for (size_t corner : {size_t(0), size_t(isMirrored ? 2 : 1), size_t(isMirrored ? 1 : 2)})
          order.push_back(first + corners[i + corner]);
    }
  }

  // Moves the first joint below the root up or down, so that the mesh's lowest point touches the ground however long
  // the legs are.
  void stand() {
    Mesh probe(m_Vertices, {}, m_Joints);
    if (m_Joints.size() > 1) m_Joints[1].at.y -= probe.low().y;
  }

  float m_Detail;
  int m_Depth;  // how deeply addMesh() calls are nested; tells when a mesh contains itself
  std::vector<std::shared_ptr<const Recipe>> m_Bases;
  Colors m_Colors;
  std::vector<Part> m_Parts;
  float m_Scale = 1;
  bool m_Stands = false;
  std::vector<Mesh::Vertex> m_Vertices;
  std::map<Dress, std::vector<uint32_t>> m_Orders;
  std::vector<Mesh::Joint> m_Joints;
};

}  // namespace

std::shared_ptr<Mesh> readMesh(const Recipe& recipe, float detail) { return MeshReader(recipe, detail).build(); }

}  // namespace engine
