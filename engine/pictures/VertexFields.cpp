#include "engine/pictures/VertexFields.h"

namespace engine {

void describeVertices(size_t size, std::initializer_list<VertexField> fields) {
  GLuint place = 0;
  for (const VertexField& field : fields) {
    auto* offset = reinterpret_cast<const void*>(field.offset);
    glEnableVertexAttribArray(place);
    if (field.isWhole) glVertexAttribIPointer(place, field.count, field.type, GLsizei(size), offset);
    else glVertexAttribPointer(place, field.count, field.type, GL_TRUE, GLsizei(size), offset);
    place++;
  }
}

}  // namespace engine
