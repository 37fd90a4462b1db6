#pragma once
namespace engine {

class Object;
struct Recipe;

// Adds an object, with its components and children, from a recipe that is written like an object in a template.
Object& createDescribed(const Recipe& recipe, Object& parent);

}  // namespace engine
