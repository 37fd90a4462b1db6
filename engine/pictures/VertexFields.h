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
  GLenum type;  // whole numbers reach the shader as parts of their type's largest value, 0..1
  size_t offset;
  bool isWhole = false;  // whole numbers reach the shader unchanged
};

// The fields have the locations 0, 1, 2 and so on in the shader.
void describeVertices(size_t size, std::initializer_list<VertexField> fields);

}  // namespace engine
