/*
 * Draws bodies into one depth texture that all cameras share, and remembers the camera it was last
 * drawn for. The first draw makes the texture and its frame, and later ones clear and reuse them.
 * draw needs a current OpenGL context, and puts the former frame and viewport back after `bodies`
 * has run.
 */
#include "engine/world/ShadowMap.h"

#include "engine/core/ComponentClass.h"
#include "engine/pictures/GpuThing.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/pictures/OpenGL.h"

namespace engine {

namespace {
struct ShadowTexture : Component {
  GpuThing texture{GpuThing::Texture}, frame{GpuThing::Frame};
  // Serves only for comparing addresses in isOf; it doesn't keep the camera alive.
  const Camera* latest = nullptr;
};
COMPONENT(ShadowTexture)
}  // namespace

bool ShadowMap::isOf(const Camera& camera) { return onlyOne<ShadowTexture>().latest == &camera; }
unsigned ShadowMap::texture() { return onlyOne<ShadowTexture>().texture; }

void ShadowMap::draw(const Camera& camera, const std::function<void()>& bodies) {
  auto& known = onlyOne<ShadowTexture>();
  // Set before `bodies` runs, so isOf already answers for this camera during the drawing.
  known.latest = &camera;
  GpuThing &texture = known.texture, &frame = known.frame;
  GLint formerFrame = 0, formerView[4] = {};
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &formerFrame);
  glGetIntegerv(GL_VIEWPORT, formerView);
  if (!texture) {
    texture.make();
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, SIZE, SIZE, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    // With the comparison on, a shadow sampler gets the result of testing a depth against the
    // stored one, not the depth itself.
    for (auto [setting, value] : {std::pair{GL_TEXTURE_MIN_FILTER, GL_LINEAR},
                                  {GL_TEXTURE_MAG_FILTER, GL_LINEAR},
                                  {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                                  {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE},
                                  {GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE},
                                  {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL}})
      glTexParameteri(GL_TEXTURE_2D, GLenum(setting), value);
    frame.make();
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
    // The frame has no colour attachment, and some OpenGL versions count it as incomplete unless
    // colour output is off.
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(0, 0, SIZE, SIZE);
  // A scissor box would also limit glClear and leave old depths outside it.
  glDisable(GL_SCISSOR_TEST);
  glClear(GL_DEPTH_BUFFER_BIT);
  bodies();
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(formerFrame));
  glViewport(formerView[0], formerView[1], formerView[2], formerView[3]);
}

}  // namespace engine
