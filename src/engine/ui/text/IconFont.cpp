/*
 * Finds the icon font through fontconfig once, then looks up each icon by its glyph name with
 * FreeType and lets cairo add the glyph's outline to the caller's path, which the caller still has
 * to fill or stroke.
 */
#include "engine/ui/text/IconFont.h"

#include <cairo-ft.h>
#include <cairo.h>
#include <fontconfig/fontconfig.h>

#include "engine/base/Log.h"

namespace engine {

static constexpr const char* IconFamily = "Material Design Icons";

static cairo_font_face_t* LoadFace() {
    FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(IconFamily));
    // Both substitutions must come before FcFontMatch, which expects a completed pattern.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FcPatternDestroy(wanted);
    FcChar8* family = nullptr;
    // The library answers with another font when it lacks the wanted one.
    const bool isWanted = found && FcPatternGetString(found, FC_FAMILY, 0, &family) == FcResultMatch &&
                          std::string_view(reinterpret_cast<const char*>(family)) == IconFamily;
    if (!isWanted) {
        LogWarning(std::string("the font \"") + IconFamily + "\" is missing: icons don't show");
        if (found) FcPatternDestroy(found);
        return nullptr;
    }
    cairo_font_face_t* face = cairo_ft_font_face_create_for_pattern(found);
    FcPatternDestroy(found);
    return face;
}

void AddIconPath(cairo_t* pen, const std::string& name, double x, double y, double side) {
    // Loaded at the first call and kept; a null result is kept too, so a missing font is logged
    // once and later calls add nothing.
    static cairo_font_face_t* face = LoadFace();
    if (!face) return;
    cairo_set_font_face(pen, face);
    cairo_set_font_size(pen, side);
    cairo_scaled_font_t* font = cairo_get_scaled_font(pen);
    FT_Face outlines = cairo_ft_scaled_font_lock_face(font);
    const unsigned index = outlines ? FT_Get_Name_Index(outlines, name.c_str()) : 0;
    const double ascender = outlines ? static_cast<double>(outlines->ascender) / outlines->units_per_EM : 0;
    // `outlines` may not be used after this, so index and ascender are read out before.
    cairo_ft_scaled_font_unlock_face(font);
    if (index == 0) {
        LogWarning("no icon is called \"" + name + "\"");
        return;
    }
    // Cairo places a glyph by its baseline, and y grows downwards: with side 24 and ascender
    // 0.875, the baseline lies 21 below y.
    const cairo_glyph_t glyph{index, x, y + side * ascender};
    cairo_glyph_path(pen, &glyph, 1);
}

}  // namespace engine
