/*
 * Makes and deletes OpenGL objects through tables that must keep the order of Kind. After a lost
 * context the name reads as 0, so free() deletes nothing: its old number may belong to something
 * new.
 */
#include "engine/pictures/GpuThing.h"

#include "engine/pictures/OpenGL.h"

namespace engine {

void GpuThing::make() {
  constexpr void (*MAKE[])(GLsizei, GLuint*) = {glGenBuffers, glGenTextures, glGenVertexArrays, glGenFramebuffers,
                                                glGenRenderbuffers};
  MAKE[m_Kind](1, &m_Name);
  m_Context = s_Context;
}

void GpuThing::free() {
  constexpr void (*REMOVE[])(GLsizei, const GLuint*) = {glDeleteBuffers, glDeleteTextures, glDeleteVertexArrays,
                                                        glDeleteFramebuffers, glDeleteRenderbuffers};
  if (GLuint name = *this) REMOVE[m_Kind](1, &name);
  m_Name = 0;
}

}  // namespace engine
