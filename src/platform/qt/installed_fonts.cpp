/*
 * Asks fontconfig directly for what QFontDatabase does not offer: a family that has a given
 * character as an outline, and whether the installed fonts have changed. Both functions use
 * fontconfig's current configuration, which FollowInstalledFonts renews.
 */
#include "platform/qt/installed_fonts.h"

#include <fontconfig/fontconfig.h>

#include <memory>

#include <QFontDatabase>

namespace platform {
namespace {

// A deleter for unique_ptr that calls the given fontconfig function, so that each object is freed
// on every way out.
template <auto kDestroy>
struct Destroy {
  void operator()(auto* object) const { kDestroy(object); }
};

}  // namespace

QString FamilyWithOutlineOf(char32_t character) {
  const std::unique_ptr<FcCharSet, Destroy<FcCharSetDestroy>> characters(FcCharSetCreate());
  const std::unique_ptr<FcPattern, Destroy<FcPatternDestroy>> wanted(FcPatternCreate());
  const std::unique_ptr<FcObjectSet, Destroy<FcObjectSetDestroy>> answers(
      FcObjectSetBuild(FC_FAMILY, nullptr));
  FcCharSetAddChar(characters.get(), character);
  FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters.get());
  FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
  FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
  const std::unique_ptr<FcFontSet, Destroy<FcFontSetDestroy>> found(
      FcFontList(nullptr, wanted.get(), answers.get()));

  FcChar8* family = nullptr;
  if (!found || found->nfont == 0 ||
      FcPatternGetString(found->fonts[0], FC_FAMILY, 0, &family) != FcResultMatch)
    return {};
  // The string belongs to the font set, so it is copied before that is freed.
  return QString::fromUtf8(reinterpret_cast<const char*>(family));
}

void FollowInstalledFonts() {
  // Nearly every call ends here, since rebuilding both lists is slow.
  if (FcConfigUptoDate(nullptr)) return;
  FcInitReinitialize();
  // Taking away a font of the program's own is all that makes Qt forget its list.
  QFontDatabase::removeApplicationFont(QFontDatabase::addApplicationFont(":/fonts/Regular"));
}

}  // namespace platform
