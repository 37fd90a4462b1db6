/*
 * Builds shader programs from content files, one for each pair of family and words, and keeps them
 * until the graphics card is lost. Both steps are compiled from the same source, told apart by
 * VERTEX. Before drawing, use() must come first, since the set functions write to the program in
 * use; it also hands over the values shared by all shaders. The projections here are stored column
 * by column, as OpenGL reads them.
 */
#include "engine/pictures/Shader.h"

#include <memory>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/pictures/GpuThing.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/OpenGL.h"

namespace engine {
namespace {
// The version must stand at the very start of the source, so the defines can only follow it.
constexpr const char* HEADER =
    "#version 300 es\nprecision highp float;\nprecision highp int;\n"
    "precision highp sampler2DShadow;\n";

// Returns 0 after logging the mistakes.
unsigned compile(GLenum step, const std::string& file, const std::string& source) {
  std::string text = std::string(HEADER) + (step == GL_VERTEX_SHADER ? "#define VERTEX\n" : "") + source;
  const char* start = text.c_str();
  GLuint id = glCreateShader(step);
  glShaderSource(id, 1, &start, nullptr);
  glCompileShader(id);
  GLint isRight = 0;
  glGetShaderiv(id, GL_COMPILE_STATUS, &isRight);
  if (isRight) return id;
  char mistakes[2000] = "";
  glGetShaderInfoLog(id, sizeof mistakes, nullptr, mistakes);
  logError(file + ": " + mistakes);
  return 0;
}

struct Shaders : Component {
  std::map<std::pair<std::string, std::string>, std::unique_ptr<Shader>> all;
  int context = 0;                                   // the GpuThing::context() for which the shaders were made
  // The transparent comparison lets valueForAll() search by a string_view without making a string.
  std::map<std::string, float, std::less<>> shared;  // values for all shaders
};
COMPONENT(Shaders)
}  // namespace

// Maps min to -1 and max to 1. For x from 0 to 200, the scale is 0.01 and the shift -1, so 0 gives
// -1 and 200 gives 1.
Projection Projection::flat(Vector2 min, Vector2 max) {
  Vector2 size = max - min, middle = (min + max) / 2;
  Projection p;
  p.columns[0] = 2 / size.x;
  p.columns[5] = 2 / size.y;
  p.columns[12] = -2 * middle.x / size.x;
  p.columns[13] = -2 * middle.y / size.y;
  return p;
}

Projection Projection::of(const Matrix& m) {
  return {
      {m.x.x, m.x.y, m.x.z, 0, m.y.x, m.y.y, m.y.z, 0, m.z.x, m.z.y, m.z.z, 0, m.origin.x, m.origin.y, m.origin.z, 1}};
}

// The result applies b first and then this one.
Projection Projection::operator*(const Projection& b) const {
  Projection result;
  for (int column = 0; column < 4; column++)
    for (int row = 0; row < 4; row++) {
      float sum = 0;
      for (int i = 0; i < 4; i++) sum += columns[i * 4 + row] * b.columns[column * 4 + i];
      result.columns[column * 4 + row] = sum;
    }
  return result;
}

Shader& Shader::get(std::string_view family, std::string_view words) {
  auto& shaders = onlyOne<Shaders>();
  // Programs of a lost context are worthless. Clearing them also ends the references that get()
  // returned before, so callers should ask again rather than keep one.
  if (shaders.context != GpuThing::context()) {
    shaders.context = GpuThing::context();
    shaders.all.clear();
  }
  auto& known = shaders.all[{std::string(family), std::string(words)}];
  if (!known) {
    auto file = Content::find(family, ".shader");
    if (!file) logError("there is no shader " + std::string(family));
    // A shader that fails is kept as well, so its mistakes are logged once and not at every call.
    known.reset(new Shader(file.value_or(""), words));
  }
  return *known;
}

Shader::Shader(const std::string& file, std::string_view words) {
  std::string source;
  // Each word becomes a define: "MIXED TEXTURES" gives two. A blank at the end, as in "MIXED ",
  // adds nothing.
  while (!words.empty()) {
    size_t blank = std::min(words.find(' '), words.size());
    source += "#define " + std::string(words.substr(0, blank)) + "\n";
    words.remove_prefix(std::min(blank + 1, words.size()));
  }
  // Lines are counted from here, so the numbers in the logged mistakes are those of the file and
  // not shifted by the defines.
  source += "#line 1\n" + Content::read(file).value_or("");
  unsigned vertex = compile(GL_VERTEX_SHADER, file, source), fragment = compile(GL_FRAGMENT_SHADER, file, source);
  if (!vertex || !fragment) return;
  m_Id = glCreateProgram();
  glAttachShader(m_Id, vertex);
  glAttachShader(m_Id, fragment);
  glLinkProgram(m_Id);
  GLint isRight = 0;
  glGetProgramiv(m_Id, GL_LINK_STATUS, &isRight);
  if (isRight) return;
  char mistakes[2000] = "";
  glGetProgramInfoLog(m_Id, sizeof mistakes, nullptr, mistakes);
  logError(file + ": " + mistakes);
}

void Shader::setForAll(std::string_view name, float value) { onlyOne<Shaders>().shared[std::string(name)] = value; }

float Shader::valueForAll(std::string_view name) {
  auto& shared = onlyOne<Shaders>().shared;
  auto known = shared.find(name);
  return known == shared.end() ? 0 : known->second;
}

void Shader::use() {
  glUseProgram(m_Id);
  // A value that is set after use() replaces the shared one of the same name until the next use().
  for (auto& [name, value] : onlyOne<Shaders>().shared) set(name.c_str(), value);
}

// Each name is looked up once for each program. An unknown one gives -1, which is remembered too;
// OpenGL ignores values set there.
int Shader::place(const char* name) {
  auto known = m_Places.find(std::string_view(name));
  if (known == m_Places.end()) known = m_Places.emplace(name, glGetUniformLocation(m_Id, name)).first;
  return known->second;
}

void Shader::set(const char* name, const Projection& value) {
  glUniformMatrix4fv(place(name), 1, GL_FALSE, value.columns);
}
void Shader::set(const char* name, Color value) { glUniform4f(place(name), value.r, value.g, value.b, value.a); }
void Shader::set(const char* name, float value) { glUniform1f(place(name), value); }
void Shader::setTexture(const char* name, int unit) { glUniform1i(place(name), unit); }

}  // namespace engine
