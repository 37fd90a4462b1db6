/*
 * Turns lines of *.materials files into shared materials, and sets a material's shader and values
 * for drawing. get() finds the recipe and reads it unless a material made from that same recipe is
 * still in use. While reading, setShader() splits the shader's name into family and words and
 * fills in the family's values, then set() puts the material's own over them. use() picks the
 * shader's variant from the words and the pictures that are set, and hands it the values.
 */
#include "engine/world/Material.h"

#include <sstream>
#include <stdexcept>

#include "engine/core/Content.h"
#include "engine/core/Palette.h"
#include "engine/core/Recipes.h"
#include "engine/pictures/Shader.h"
#include "engine/pictures/Texture.h"

namespace engine {
namespace {
constexpr int FIRST_TEXTURE_UNIT = 2;  // the units before it hold the joints' matrices and the shadow map

// The text alone decides the type: a # or a palette's name makes a colour, then digits, dots and
// minus signs make a number, and the rest names a picture. So -0.5 is a number, but 1e3 is looked
// up as a picture.
Material::Setting settingOf(const Value& value) {
  if (value.text.starts_with('#') || paletteColor(value.text)) {
    Color color;
    read(value, color);
    return color;
  }
  if (value.text.find_first_not_of("0123456789.-") == value.text.npos) {
    float number;
    read(value, number);
    return number;
  }
  auto texture = Content::get<Texture>(value.text);
  if (!texture) throw std::runtime_error("there is no picture " + value.text);
  texture->setRepeating(true);
  return texture;
}

// The shader is set first, wherever it stands in the line. It brings the family's values, which
// the line's own words then replace.
std::shared_ptr<Material> readMaterial(const Recipe& recipe) {
  auto material = std::make_shared<Material>();
  for (auto& word : recipe.node.words)
    if (word.key == "shader") material->setShader(word.value.text);
  for (const TreeNode::Word& word : recipe.node.words)
    recipe.attempt(word.line, word.key, [&] {
      if (word.key == "order") material->setOrder(int(readInteger(word.value, -1000, 1000)));
      else if (word.key != "shader") material->set(word.key, settingOf(word.value));
    });
  return material;
}
}  // namespace

std::shared_ptr<Material> Material::get(std::string_view name) {
  struct Known {
    std::weak_ptr<Material> material;
    std::shared_ptr<const Recipe> recipe;
  };
  // Weak, so a material goes when its last user does. If the recipe was replaced, new callers get
  // a new material, while those who hold the old one keep it unchanged.
  static std::map<std::string, Known, std::less<>> all;
  auto recipe = Recipes::need(".materials", name);
  if (!recipe) recipe = Recipes::find(".materials", "Missing");
  if (!recipe) return std::make_shared<Material>();
  // The key is the name of the recipe found, not the one asked for, so all missing names share the
  // entry of Missing.
  Known& known = all[recipe->node.name];
  auto material = known.material.lock();
  if (material && known.recipe == recipe) return material;
  material = readMaterial(*recipe);
  known = {material, recipe};
  return material;
}

// The copy isn't known to get(), so changing its values leaves the shared material alone. Pictures
// are still shared by both.
std::shared_ptr<Material> Material::copy() const { return std::make_shared<Material>(*this); }

// "Toon Alpha Outlined" gives the family Toon, the words ALPHA and m_IsOutlined. Calling it again
// resets words and flags, but not values.
void Material::setShader(std::string_view name) {
  m_Shader = name;
  m_Family = name.substr(0, name.find(' '));
  m_Words.clear();
  m_IsOutlined = false;
  std::istringstream words(m_Shader.substr(m_Family.size()));
  for (std::string word; words >> word;) {
    for (char& c : word) c = char(std::toupper((unsigned char)c));
    if (word == "OUTLINED") m_IsOutlined = true;  // outlines are drawn in a step of their own, by another shader
    else (m_Words += m_Words.empty() ? "" : " ") += word;
  }
  m_IsClear = m_Words.find("ALPHA") != m_Words.npos;
  m_IsLight = m_Words.find("LIGHT") != m_Words.npos;
  m_IsGround = m_Words.find("GROUND") != m_Words.npos && !m_IsOutlined;
  auto family = Recipes::find(".materials", m_Family);
  if (!family) return;
  for (const TreeNode::Word& word : family->node.words)
    if (word.key.starts_with('_') && !m_Values.contains(word.key))
      family->attempt(word.line, word.key, [&] { m_Values.emplace(word.key, settingOf(word.value)); });
}

void Material::set(std::string_view name, Setting value) {
  auto known = m_Values.find(name);
  if (known == m_Values.end()) m_Values.emplace(name, std::move(value));
  else known->second = std::move(value);
}

// A value of another type counts as none, here and in color().
float Material::number(std::string_view name) const {
  auto known = m_Values.find(name);
  const float* number = known == m_Values.end() ? nullptr : std::get_if<float>(&known->second);
  return number ? *number : 0;
}

Color Material::color(std::string_view name) const {
  auto known = m_Values.find(name);
  const Color* color = known == m_Values.end() ? nullptr : std::get_if<Color>(&known->second);
  return color ? *color : Color{};
}

Shader& Material::use(std::string_view step) const {
  std::string words(step);
  // A picture _MainTexture adds HAS_MainTexture, so "Toon Alpha" with it asks for "ALPHA
  // HAS_MainTexture". A given step replaces all of these words.
  if (step.empty()) {
    words = m_Words;
    for (auto& [name, value] : m_Values)  // the shader only reads pictures that are set
      if (auto* texture = std::get_if<std::shared_ptr<Texture>>(&value); texture && *texture)
        (words += words.empty() ? "" : " ") += "HAS" + name;
  }
  Shader& shader = Shader::get(m_Family, words);
  shader.use();
  // Units follow the order of names in the map: _MainTexture gets 2 and _MatCap 3. An empty
  // picture takes no unit.
  int unit = FIRST_TEXTURE_UNIT;
  for (auto& [name, value] : m_Values) {
    if (auto* number = std::get_if<float>(&value)) shader.set(name.c_str(), *number);
    else if (auto* color = std::get_if<Color>(&value)) shader.set(name.c_str(), *color);
    else if (auto& texture = std::get<std::shared_ptr<Texture>>(value)) {
      texture->bind(unit);
      shader.setTexture(name.c_str(), unit++);
    }
  }
  return shader;
}

}  // namespace engine
