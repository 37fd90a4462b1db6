#pragma once
// A window with an OpenGL ES 3 context. It feeds touches, keys and the size of the screen into the engine and shows
// what was drawn at the end of each frame. Without a display it draws in memory, so that pictures can still be taken.

#include <limits>

#include "engine/core/Engine.h"
#include "engine/pictures/Painting.h"
#include "engine/window/FingerNumbers.h"
#include "engine/window/KeyFingers.h"

struct SDL_Window;

namespace engine {

class Window : public Referable {
 public:
  struct Options {
    std::string title = "Game";
    int width = 540, height = 1170;
    bool isHidden = false;     // for pictures and scripts
    bool isSizeFixed = false;  // else, it is larger on a display with many pixels
  };
  explicit Window(Engine& engine, const Options& options);  // throws std::runtime_error where OpenGL ES 3 is missing
  ~Window() override;

  void run();  // in real time, until the program quits

 private:
  void open(const Options& options);
  void serveEngine();  // draws its frames, and does what Screen and Device ask of a window
  void readEvents();
  void readSize();
  bool isMinimized() const;
  void pauseWhileMinimized();
  void letGoOfMouse();
  void findMouse();
  void endSoon();
  Vector2 screenSize() const;  // what Screen's size should be: m_Size times m_Resolution
  void resizeScreen();
  void followScreen();
  void makeFrameTexture();
  Vector2 pixelAt(float x, float y) const;  // from a place in the window, whose y points down
  void show();
  void saveFrame();
  void showFrame();

  Engine& m_Engine;
  SDL_Window* m_Window = nullptr;
  void* m_Context = nullptr;
  FingerNumbers m_Fingers;
  KeyFingers m_KeyFingers;
  // Where the processor draws, a window that opened larger than asked has no more rows of pixels than were asked for.
  float m_MostRows = std::numeric_limits<float>::infinity();
  Vector2 m_Size;          // of the window up to m_MostRows, or of the device that a script imitates, in pixels
  float m_Resolution = 1;  // Screen's size divided by m_Size; below 1, fewer pixels are drawn
  // Frames are drawn into this texture first while Screen's size differs from the window's, and when a frame is saved
  // as a picture. Null: frames are drawn straight into the window.
  std::shared_ptr<RenderTexture> m_FrameTexture;
  Painting m_FramePainting;   // shows m_FrameTexture in the window
  int m_SleepAfter = 0;       // Screen::sleepAfter, as the system was last told
  std::string m_PictureFile;  // where a picture of the present frame is to be saved; empty: nowhere
  bool m_IsPictureSaved = false;
  // Told: SDL reports presses of the mouse's button. Lost: the window lost the focus while the button was held. Free:
  // the button was released since then, but SDL missed that, so findMouse() looks for the next press.
  enum class Mouse { Told, Lost, Free };
  Mouse m_Mouse = Mouse::Told;
  bool m_IsAway = false;  // paused behind a minimized window
  bool m_IsBack = false;  // has come back from the background; components hear of it in the next frame
};

}  // namespace engine
