#pragma once
// A family of programs for the graphics card from one source, content/.../NAME.shader. The source holds the vertex and
// the fragment shader, told apart by #ifdef VERTEX. Each member of the family is compiled with its own words defined:
// Shader::get("Figure", "OUTLINED ALPHA").

#include <map>
#include <string>
#include <string_view>

#include "engine/core/Vector.h"

namespace engine {

// A matrix, column by column, that turns a point of the world into its place on the screen.
struct Projection {
  float columns[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static Projection flat(Vector2 min, Vector2 max);  // this part of the x-y plane fills the picture
  static Projection of(const Matrix& m);
  Projection operator*(const Projection& b) const;
};

class Shader {
 public:
  static Shader& get(std::string_view family, std::string_view words = "");
  static void setForAll(std::string_view name, float value);  // in all shaders that have it, whenever they are used
  static float valueForAll(std::string_view name);            // 0, if nobody set it

  void use();
  void set(const char* name, const Projection& value);
  void set(const char* name, Color value);
  void set(const char* name, float value);
  void setTexture(const char* name, int unit);

 private:
  Shader(const std::string& file, std::string_view words);
  int place(const char* name);
  unsigned m_Id = 0;  // 0 if its source has mistakes; the log names them
  std::map<std::string, int, std::less<>> m_Places;
};

}  // namespace engine
