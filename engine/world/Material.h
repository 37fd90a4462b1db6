#pragma once
// How a mesh is drawn: a shader and its named values. *.materials files describe them, a line each:
//
//   Glass  shader="Toon Alpha" _Color=#a0e0ff60 _Shine=1
//
// A shader's name is its family's, followed by what this member of the family does: "Toon Outlined", "Toon Alpha
// Outlined". Values that a material's line leaves out are taken from the material with the family's name, here Toon.
//
// A value may be a picture of content/, by its name. Toon has _MainTexture, which covers a body from all sides and
// repeats after _TextureSize units, and _MatCap, a picture of a lit ball: each face of a body is lit like the place on
// the ball that faces the same way, not by the sun.

#include <map>
#include <memory>
#include <string>
#include <variant>

#include "engine/core/Vector.h"

namespace engine {

class Shader;
class Texture;

class Material {
 public:
  using Setting = std::variant<float, Color, std::shared_ptr<Texture>>;
  using Values = std::map<std::string, Setting, std::less<>>;

  // Shared by all who ask. Never null: in place of a missing material there is a striking one, and the log names it
  // once.
  static std::shared_ptr<Material> get(std::string_view name);
  std::shared_ptr<Material> copy() const;

  const std::string& shader() const { return m_Shader; }
  void setShader(std::string_view name);  // values stay, also those that the new shader doesn't know
  bool isOutlined() const { return m_IsOutlined; }
  bool isClear() const { return m_IsClear; }    // see-through: it is drawn after all solid bodies
  bool isLight() const { return m_IsLight; }    // adds light: clear, and never hides what lies behind it
  bool isGround() const { return m_IsGround; }  // flat: it casts no shadow

  int order() const { return m_Order; }  // materials of a higher order are drawn later
  void setOrder(int order) { m_Order = order; }

  void set(std::string_view name, Setting value);
  float number(std::string_view name) const;  // 0 if there is none
  Color color(std::string_view name) const;   // white if there is none
  const Values& values() const { return m_Values; }

  // Makes this material's shader current and sets the material's values in it. `step` chooses another shader of the
  // same family: "OUTLINE" for outlines, "SHADOW" for shadows.
  Shader& use(std::string_view step = "") const;

 private:
  std::string m_Shader, m_Family, m_Words;
  Values m_Values;
  bool m_IsOutlined = false, m_IsClear = false, m_IsLight = false, m_IsGround = false;
  int m_Order = 0;
};

}  // namespace engine
