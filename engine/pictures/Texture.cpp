/*
 * Reads PNG files into memory, hands pixels to OpenGL when a texture is first bound, and lets
 * textures be drawn into and saved. A Texture does nothing on the graphics card until bind() finds
 * that it has no id and calls upload(); the same path restores it after the graphics context was
 * lost. A RenderTexture builds its frames in the first begin() and gives the former frame and view
 * back in end(). Pixels are multiplied by their alpha when they are read, and save() divides them
 * again.
 */
#include "engine/pictures/Texture.h"

#include <png.h>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/pictures/OpenGL.h"

namespace engine {

namespace {
// Used for smooth edges only; a plain frame has 0.
constexpr int SAMPLES = 4;
constexpr uint64_t MOST_POINTS = 4096 * 4096;  // 64 MB, though the file may be a thousand times smaller

struct Pixels {
  int width = 0, height = 0;
  std::vector<uint8_t> all;  // none: the file is damaged or too large, and the log says so
};

// The product is made in 64 bits: in 32 bits, 65536 x 65536 would wrap round to 0 and pass.
// Exactly 4096 x 4096 is still allowed.
bool isTooMuch(const png_image& image) { return uint64_t(image.width) * image.height > MOST_POINTS; }

// The header is read first, so the size is checked before any memory is taken for the pixels.
Pixels readPixels(const std::string& file) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  std::vector<uint8_t> pixels;
  if (png_image_begin_read_from_file(&image, file.c_str())) {
    if (isTooMuch(image)) {
      logError(file + ": " + std::to_string(image.width) + " x " + std::to_string(image.height) +
               " points are too many");
      // Needed on this way out, because png_image_finish_read(), which otherwise frees what was
      // opened, isn't reached.
      png_image_free(&image);
      return {};
    }
    image.format = PNG_FORMAT_RGBA;
    pixels.resize(PNG_IMAGE_SIZE(image));
    png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
  }
  // Catches a failure of either step, opening or reading, since both leave their message in the
  // image. Mere warnings pass.
  if (PNG_IMAGE_FAILED(image)) {
    logError(file + ": " + image.message);
    return {};
  }
  // Multiplies by alpha, rounding down: a red of 200 with an alpha of 128 becomes 200 * 128 / 255
  // = 100. Alpha itself stays.
  for (size_t i = 0; i < pixels.size(); i += 4)
    for (size_t c = 0; c < 3; c++) pixels[i + c] = uint8_t(pixels[i + c] * pixels[i + 3] / 255);
  return {int(image.width), int(image.height), std::move(pixels)};
}
}  // namespace

// Reads only the header. A file that can't be opened as a PNG gives false, as it isn't too large
// but unusable.
bool Texture::isTooLarge(const std::string& file) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  const bool isPicture = png_image_begin_read_from_file(&image, file.c_str());
  png_image_free(&image);
  return isPicture && isTooMuch(image);
}

std::shared_ptr<Texture> Texture::load(const std::string& file) {
  auto [width, height, pixels] = readPixels(file);
  if (pixels.empty()) return nullptr;
  auto texture = std::make_shared<Texture>(width, height, Format::Color, std::move(pixels));
  // From now on upload() may drop the pixels, because it can read them again from this file.
  texture->m_File = file;
  return texture;
}

Texture::Texture(int width, int height, Format format, std::vector<uint8_t> pixels)
    : m_Width(width), m_Height(height), m_Format(format), m_Pixels(std::move(pixels)) {}

// Runs when there is no id: at the first use, and again after the context was lost. A texture from
// a file has dropped its pixels by then and reads them anew.
void Texture::upload() {
  if (!m_File.empty() && m_Pixels.empty()) {
    Pixels again = readPixels(m_File);
    // A file that has changed its size meanwhile isn't taken: OpenGL reads as many bytes as the
    // old width and height demand.
    if (again.width == m_Width && again.height == m_Height) m_Pixels = std::move(again.all);
  }
  m_Id.make();
  glBindTexture(GL_TEXTURE_2D, m_Id);
  bool isMask = m_Format == Format::Mask;
  // Rows are packed without gaps. With OpenGL's usual alignment of 4, a mask 5 points wide would
  // be read as if each row had 8 bytes.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, isMask ? GL_R8 : GL_RGBA8, m_Width, m_Height, 0, isMask ? GL_RED : GL_RGBA,
               GL_UNSIGNED_BYTE, m_Pixels.empty() ? nullptr : m_Pixels.data());
  // Without pixels there is nothing to make smaller copies of, and a filter that expects such
  // copies would leave the texture incomplete.
  bool isShrunk = !isMask && !m_Pixels.empty();
  if (isShrunk) glGenerateMipmap(GL_TEXTURE_2D);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, isShrunk ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, side, m_IsRepeating ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  // Pixels that came from memory are kept, as there is no file to restore them from.
  if (!m_File.empty()) m_Pixels = {};
}

void Texture::bind(int unit) {
  // The unit must be chosen first, because upload() binds the texture to whichever unit is active.
  glActiveTexture(GLenum(GL_TEXTURE0 + unit));
  if (!m_Id) upload();
  glBindTexture(GL_TEXTURE_2D, m_Id);
}

// Takes count full rows, packed without gaps. Binding comes first, as it makes the storage if
// there is none yet; it also changes what unit 0 holds. The rows aren't kept in m_Pixels, so the
// caller must send them again after a lost context.
void Texture::changeRows(int first, int count, const uint8_t* pixels) {
  bind(0);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, m_Width, count, m_Format == Format::Mask ? GL_RED : GL_RGBA,
                  GL_UNSIGNED_BYTE, pixels);
}

// Tells the graphics card that this attachment isn't needed any more: a phone's card then needn't copy it into the
// large memory.
static void giveUp(GLenum frame, GLenum attachment) { glInvalidateFramebuffer(frame, 1, &attachment); }

RenderTexture::Edges RenderTexture::edgesInMotion() {
  return Device::get().isDrawnByProcessor ? Edges::Plain : Edges::Smooth;
}

RenderTexture::RenderTexture(int width, int height, Edges edges)
    : Texture(width, height, Format::Color), m_Edges(edges) {}

// Remembers one former frame and view, so different textures may be nested, but the same one
// mustn't begin twice before its end().
void RenderTexture::begin() {
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &m_FormerFrame);
  glGetIntegerv(GL_VIEWPORT, m_FormerView);
  if (!m_Frame) {
    int samples = m_Edges == Edges::Smooth ? SAMPLES : 0;
    // Makes the texture's storage, without which there would be no id to attach.
    bind(0);
    m_Frame.make();
    glBindFramebuffer(GL_FRAMEBUFFER, m_Frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Id, 0);
    if (samples) {
      m_FineFrame.make();
      glBindFramebuffer(GL_FRAMEBUFFER, m_FineFrame);
      m_FineColor.make();
      glBindRenderbuffer(GL_RENDERBUFFER, m_FineColor);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width(), height());
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_FineColor);
    }
    // Belongs to the frame bound last: the fine one if there is one, else m_Frame. Its samples
    // must match those of the colour, or the frame is incomplete.
    m_Depth.make();
    glBindRenderbuffer(GL_RENDERBUFFER, m_Depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, width(), height());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, m_FineFrame ? m_FineFrame : m_Frame);
  glViewport(0, 0, width(), height());
  // Clearing obeys the scissor, so one left on would spare a part of the old picture. end()
  // doesn't switch it on again.
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void RenderTexture::end() {
  // Must come while the drawn frame is still bound, as it acts on the bound one.
  giveUp(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT);
  if (m_FineFrame) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_FineFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_Frame);
    // Merges the samples of each pixel into the texture. Only after this may the fine colours be
    // given up.
    glBlitFramebuffer(0, 0, width(), height(), 0, 0, width(), height(), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    giveUp(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(m_FormerFrame));
  glViewport(m_FormerView[0], m_FormerView[1], m_FormerView[2], m_FormerView[3]);
}

// Smooth edges take 4 x 4 bytes of colour and as much depth for each pixel, besides the 4 of the
// texture: 36 bytes, of which 4 remain. save() reads through m_Frame, so it has to come before
// this.
void RenderTexture::finish() {
  for (GpuThing* thing : {&m_Frame, &m_FineFrame, &m_FineColor, &m_Depth}) thing->free();
}

// Call it after end(), which is when smooth drawings reach m_Frame.
bool RenderTexture::save(const std::string& file, bool isOpaque) {
  std::vector<uint8_t> pixels(size_t(width()) * size_t(height()) * 4);
  GLint former = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &former);
  glBindFramebuffer(GL_FRAMEBUFFER, m_Frame);
  glReadPixels(0, 0, width(), height(), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(former));
  // Undoes the multiplication: 100 with an alpha of 128 becomes 100 * 255 / 128 = 199. The limit
  // of 255 is for colours brighter than their alpha, and an alpha of 0 is left out, as nothing can
  // be divided by it.
  for (size_t i = 0; i < pixels.size(); i += 4) {
    int alpha = isOpaque ? 255 : pixels[i + 3];
    pixels[i + 3] = uint8_t(alpha);
    for (size_t c = 0; c < 3 && alpha > 0; c++) pixels[i + c] = uint8_t(std::min(255, pixels[i + c] * 255 / alpha));
  }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(width());
  image.height = png_uint_32(height());
  image.format = PNG_FORMAT_RGBA;
  // A negative stride: OpenGL's first row is the lowest.
  if (png_image_write_to_file(&image, file.c_str(), 0, pixels.data(), -width() * 4, nullptr)) return true;
  logError("can't write " + file + ": " + image.message);
  return false;
}

}  // namespace engine
