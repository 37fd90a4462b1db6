#pragma once
// What the program knows about the machine and the screen it runs on. The window, or a script, sets the values of
// Screen. Those of Device are read from the system once; tests may set them.

#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Vector.h"

namespace engine {

class Object;

struct Screen {
  int width = 540, height = 1170;  // pixels
  float dpi = 200;                 // pixels per inch
  float refreshRate = 60;
  struct Insets {
    float left = 0, bottom = 0, right = 0, top = 0;
  } unsafe;             // widths of the edges that rounded corners, cameras and the system's bars cover, in pixels
  int sleepAfter = -2;  // seconds without a touch until the screen turns off; -1: never, -2: as the system is set

  void resize(int width, int height);
  Event<> resized;
  Event<> graphicsLost;  // the device took the graphics card away: what was drawn once into a texture is gone

  // The interface sets coverOf, the window the other two functions.
  std::function<std::string(Object& object, Vector2 point)> coverOf;  // what covers `object` at `point`; empty: nothing
  std::function<bool(const std::string& file)> takePicture;           // writes the frame to a PNG file
  std::function<void(bool)> showKeyboard = [](bool) {};

  static Screen& get();
};

struct Device {
  std::string model, system;      // never empty
  std::string language, country;  // "en", "US"
  std::string processor, graphics;
  bool isDrawnByProcessor = false;  // a window is seen, and there is no graphics card to draw it
  int processorCount = 1, memoryMB = 0, graphicsMemoryMB = 0;
  int processorMHz = 0;  // 0 until Device::get() reads it; 2500 if the system doesn't tell
  std::string appVersion = "1.9.0";
  int packageVersion = 1;
  bool hasKeyboard = false;  // a real one, not one on the screen
  std::string dataFolder;    // for files that the program keeps; this folder exists

  // How much work drawing may take: an index of QUALITIES. The two lowest levels have no shadows in the world.
  static constexpr std::string_view QUALITIES[] = {"lowest", "no shadows", "low resolution", "half", "full"};
  int quality = 4;

  // Calls to the operating system. Some of them do nothing on a desktop; a port to a phone replaces them.
  enum class Vibration { Light, Strong, Pop };
  std::function<void(Vibration)> vibrate = [](Vibration) {};
  std::function<void(int width, int height)> setResolution = [](int, int) {};  // of the screen, in pixels
  std::function<bool(const std::string& url)> openBrowser;
  std::function<bool(const std::string& title, const std::string& text)> share;
  std::function<bool()> hasNetwork;
  // What the key types that lies where a US keyboard has `letter`: 'z' for 'W' on a French one.
  std::function<char32_t(char letter)> typedAt = [](char letter) { return char32_t(letter); };
  // The direction of gravity as seen from the device: x to its right, y to its upper edge. Its length is 1 at rest.
  std::function<Vector3()> gravity = [] { return Vector3{0, -1, 0}; };

  static Device& get();
};

}  // namespace engine
