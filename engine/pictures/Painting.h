#pragma once
// Many drawings on one sheet, kept on the graphics card until they change, and shown in as few calls as possible: a new
// call begins only when more than six textures are in use. Where the processor draws, each pixel costs all that its
// call could hold: there, drawings without letters get calls of their own, for one texture or none.

#include "engine/pictures/Drawing.h"
#include "engine/pictures/Shader.h"

namespace engine {

class Painting {
 public:
  static bool isPossible();  // is there a graphics card to draw with?

  void clear();
  void add(const Drawing& drawing);  // on top of all others
  void show(const Projection& projection);
  int callCount() const { return int(m_Calls.size()); }

 private:
  struct Call {
    size_t end;    // the index behind its last vertex; it begins where the call before it ends
    bool isMixed;  // it may hold letters, and more than one texture
    std::vector<std::shared_ptr<Texture>> textures;
  };
  void upload();
  std::vector<Drawing::Vertex> m_Vertices;
  std::vector<Call> m_Calls;
  bool m_IsUploaded = false;
  GpuThing m_Buffer{GpuThing::Buffer}, m_Order{GpuThing::Buffer}, m_Format{GpuThing::VertexArray};
  size_t m_OrderLength = 0;
};

}  // namespace engine
