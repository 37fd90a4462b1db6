#pragma once
// Tells the GPU what lies where in the vertices of the bound buffer:
//
//   describeVertices(sizeof(Vertex), {{3, GL_FLOAT, offsetof(Vertex, position)},
//                                     {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)}});

#include <cstddef>
#include <initializer_list>

#include "engine/pictures/OpenGL.h"

namespace engine {

struct VertexField {
  GLint count;
  GLenum type;  // integers reach the shader divided by their type's largest value, as 0..1, unless isWhole is true
  size_t offset;
  bool isWhole = false;  // integers reach the shader as they are
};

// The fields have the locations 0, 1, 2 and so on in the shader.
void describeVertices(size_t size, std::initializer_list<VertexField> fields);

}  // namespace engine
