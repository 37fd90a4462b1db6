#pragma once
// Something that lies on the graphics card. A phone may take the card away from a program in the background, with all
// that lay on it. Then a GpuThing reads as 0, and the code that draws it makes it anew from what the program keeps:
//
//   if (!m_Buffer) {
//     m_Buffer.make();

#include <cstdint>

namespace engine {

class GpuThing {
 public:
  enum Kind : uint8_t { Buffer, Texture, VertexArray, Frame, RenderBuffer };
  explicit GpuThing(Kind kind) : m_Kind(kind) {}
  ~GpuThing() { free(); }
  GpuThing(const GpuThing&) = delete;

  void make();
  void free();
  operator unsigned() const { return m_Context == s_Context ? m_Name : 0; }  // its OpenGL name

  static int context() { return s_Context; }  // a new number each time the graphics card was lost
  static void loseAll() { s_Context++; }

 private:
  Kind m_Kind;
  unsigned m_Name = 0;
  int m_Context = 0;
  static inline int s_Context = 1;
};

}  // namespace engine
