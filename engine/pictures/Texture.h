#pragma once
// A picture that can be drawn. It may be made and loaded without a graphics card: its pixels wait in memory until it is
// first shown. Colours are kept multiplied by their alpha.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/pictures/GpuThing.h"

namespace engine {

class Texture {
 public:
  // Mask: one byte for each pixel. Color: four bytes, which are red, green, blue and alpha.
  enum class Format : uint8_t { Mask, Color };

  // Content::get<Texture>("Portrait") finds the file by EXTENSION and reads it with load(). If the file is damaged
  // or has more than 4096 x 4096 points, load() returns null and the log says so.
  static constexpr std::string_view EXTENSION = ".png";
  static std::shared_ptr<Texture> load(const std::string& file);
  static bool isTooLarge(const std::string& file);  // an undamaged picture, but with more points than load() takes

  Texture(int width, int height, Format format, std::vector<uint8_t> pixels = {});  // the top row first
  virtual ~Texture() = default;
  Texture(const Texture&) = delete;

  int width() const { return m_Width; }
  int height() const { return m_Height; }
  // Whether it repeats beyond its edges. Must be called before it is first shown.
  void setRepeating(bool isRepeating) { m_IsRepeating = isRepeating; }
  void changeRows(int first, int count, const uint8_t* pixels);
  virtual bool isBottomFirst() const { return false; }

  void bind(int unit);
  bool isOnCard() const { return m_Id != 0; }  // false before its first use, and after the graphics context was lost

 protected:
  GpuThing m_Id{GpuThing::Texture};

 private:
  void upload();
  int m_Width, m_Height;
  Format m_Format;
  bool m_IsRepeating = false;
  std::vector<uint8_t> m_Pixels;  // kept only until the texture is first shown, if it comes from a file
  std::string m_File;
};

// A texture that is drawn into: begin(), draw, end(). What is drawn only once must be drawn again when Screen tells
// graphicsLost.
class RenderTexture : public Texture {
 public:
  enum class Edges : uint8_t { Plain, Smooth };  // Smooth is for the world; flat drawings smooth their own edges
  // Of what is drawn anew in each frame. Where the processor draws, smooth ones would take too long.
  static Edges edgesInMotion();
  RenderTexture(int width, int height, Edges edges = Edges::Plain);
  bool isBottomFirst() const override { return true; }
  void begin();  // clears it; what is drawn until end() lands here
  void end();
  void finish();  // nothing will be drawn into it any more: it keeps only the picture, a ninth of its memory
  bool save(const std::string& file, bool isOpaque = false);  // as a PNG file

 private:
  Edges m_Edges;
  GpuThing m_Frame{GpuThing::Frame}, m_Depth{GpuThing::RenderBuffer};
  // With smooth edges, drawing lands in these first, with several samples for each pixel.
  GpuThing m_FineFrame{GpuThing::Frame}, m_FineColor{GpuThing::RenderBuffer};
  int m_FormerFrame = 0, m_FormerView[4] = {};
};

}  // namespace engine
