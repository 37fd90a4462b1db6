#pragma once
namespace engine {

class Object;
struct Recipe;

// Adds what a recipe describes in the way of templates.
Object& createDescribed(const Recipe& recipe, Object& parent);

}  // namespace engine
