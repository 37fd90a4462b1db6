#include "framework/pictures/MenuPictures.h"

#include <deque>
#include <set>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Described.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Recipes.h"
#include "engine/interface/Canvas.h"
#include "engine/pictures/OnlyOne.h"

namespace Corvane::Core {
using namespace engine;

// Draws the picture on a canvas of its own, which no window shows.
static void draw(const Recipe& recipe, RenderTexture& target) {
  Object& sheet = Object::create("Sheet");
  Canvas& canvas = sheet.add<Canvas>();
  canvas.setEnabled(false);
  const Vector2 size{float(target.width()), float(target.height())};
  sheet.rect()->setSize(size);
  sheet.setLocalScale(Vector3::one());
  createDescribed(recipe, sheet);
  canvas.refresh();
  target.begin();
  canvas.show(Projection::flat(size * -0.5f, size * 0.5f));
  target.end();
  target.finish();
  sheet.destroy();
}

static Vector2 sizeOf(const Recipe& recipe) {
  for (const TreeNode::Word& word : recipe.node.words) {
    Vector2 size;
    const std::string& text = word.value.text;
    if (word.key.empty() && std::isdigit((unsigned char)text[0]) && text.find('x') != text.npos) {
      read(word.value, size);
      return size;
    }
  }
  recipe.complain(recipe.node.line, "a picture needs its size, such as 400x300");
  return {100, 100};
}

// While no frames are drawn, as in a script, no menu pictures are drawn either: their shaders and shadows would take 60
// MB. Otherwise a window that needs pictures is shown first; then each frame draws one picture, so that the game
// doesn't stutter.
struct MenuPictures : Component {
  std::map<std::string, std::weak_ptr<RenderTexture>, std::less<>> known;
  std::deque<std::shared_ptr<RenderTexture>> latest;
  std::set<std::string> waiting;
  bool isWatched = false;
  int framesBefore = 0;  // until the first waiting picture is drawn

  void onCreated() override {
    isWatched = Engine::current().drawEach != 0;
    Screen::get().graphicsLost.add(this, [this] {
      for (auto& [name, picture] : known) waiting.insert(name);
      isWatched = false;  // the next frame gets wasWatched == false, and so draws all waiting pictures at once
    });
    Engine::current().at(Stage::Layout).add(this, [this] {
      const bool wasWatched = std::exchange(isWatched, Engine::current().drawEach != 0);
      if (wasWatched && framesBefore > 0) return void(framesBefore--);
      while (isWatched && !waiting.empty()) {
        const std::string name = waiting.extract(waiting.begin()).value();
        const auto texture = known[name].lock();
        if (texture) draw(*Recipes::need(".pictures", name), *texture);
        if (texture && wasWatched) return;
      }
    });
  }
  std::shared_ptr<RenderTexture> add(const std::string& name, Vector2 size, bool repeats) {
    constexpr size_t KEPT = 16;
    auto picture = std::make_shared<RenderTexture>(int(size.x), int(size.y));
    picture->setRepeating(repeats);
    if (isWatched) {  // a window may show the picture before it is drawn, so it is cleared
      picture->begin();
      picture->end();
    }
    constexpr int TO_COME = 3;  // frames to wait, so that drawing pictures doesn't disturb a new window's fade-in
    if (waiting.empty()) framesBefore = TO_COME;
    waiting.insert(name);
    known[name] = picture;
    latest.push_back(picture);
    if (latest.size() > KEPT) latest.pop_front();
    return picture;
  }
};
COMPONENT(MenuPictures)

bool hasMenuPicture(std::string_view name) {
  return Recipes::find(".pictures", name) || Content::find(name, Texture::EXTENSION);
}

std::shared_ptr<Texture> menuPicture(std::string_view name, bool repeats) {
  if (!Recipes::find(".pictures", name) && Content::find(name, Texture::EXTENSION)) return Content::get<Texture>(name);
  auto recipe = Recipes::need(".pictures", name);
  if (!recipe) recipe = Recipes::find(".pictures", "Missing");
  if (!recipe || !Painting::isPossible()) return nullptr;
  auto& pictures = onlyOne<MenuPictures>();
  if (auto picture = pictures.known[recipe->node.name].lock()) return picture;
  return pictures.add(recipe->node.name, sizeOf(*recipe), repeats);
}

}  // namespace Corvane::Core
