/*
 * Turns amounts, times, dates and race positions into the text that the interface shows, following
 * the chosen language. Separators, the percent sign, the date order and ordinal endings are
 * optional translation terms: each is looked up anew at every call, and an English form stands in
 * where the language has none. Whole amounts get their separators from Grouped, and Money adds the
 * icon of a currency. Fractions are first written with '.', which is then replaced by
 * DecimalPoint.
 */
#include "core/values/FormattingExtensions.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <map>

#include "core/UseEngine.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "engine/base/Localization.h"

namespace vexa {

static constexpr const char* FreeTerm = "General/Buttons/Free";

// Puts separators in from the right, so that the places still to come on the left don't shift:
// 1234567 becomes "1234,567" and then "1,234,567". The sign is added last, since counting it as a
// digit would turn -123 into "-,123".
static std::string Grouped(long long number) {
    const std::string comma = Localization::Find("General/Terms/Thousands").value_or(",");
    std::string text = std::to_string(number < 0 ? -number : number);
    for (int at = static_cast<int>(text.size()) - 3; at > 0; at -= 3) text.insert(static_cast<std::size_t>(at), comma);
    return number < 0 ? "-" + text : text;
}

// Takes only the first byte of the term. An empty term counts as none.
char DecimalPoint() {
    const auto point = Localization::Find("General/Terms/Decimal Point");
    return point && !point->empty() ? point->front() : '.';
}

std::string ToDecimalFormat(double value, int digits) {
    char text[64];
    std::snprintf(text, sizeof text, "%.*f", digits, value);
    std::string number = text;
    std::ranges::replace(number, '.', DecimalPoint());
    return number;
}

// The term decides where the symbol stands around the number. A currency without a term gets its
// code in front, as in "CHF 3.99".
std::string ToPriceFormat(double price, std::string_view currency) {
    const std::string number = ToDecimalFormat(price, 2), term = "General/Price/" + std::string(currency);
    return Localization::Find(term) ? Localization::Translate(term, number) : std::string(currency) + " " + number;
}

// The day is the one in UTC, whatever the time zone of the device. strftime returns the length it
// wrote, or 0 when the text doesn't fit, which then gives an empty string.
std::string ToDateFormat(std::int64_t unixSeconds) {
    const std::time_t time = unixSeconds;
    std::tm day{};
    gmtime_r(&time, &day);
    char text[32];
    const std::string order = Localization::Find("General/Terms/Date").value_or("%-d %b %Y");
    return {text, std::strftime(text, sizeof text, order.c_str(), &day)};
}

// Both parts are cut off, not rounded, so 59.9996 gives "0:59.999" and the milliseconds can't
// reach 1000. The product is taken as a double, which holds it exactly; as a float it could round
// up to the next second while `whole` stays behind.
std::string ToLapTimeFormat(float seconds) {
    const auto whole = static_cast<int>(std::floor(seconds));
    const auto milliseconds = static_cast<int>(std::fmod(static_cast<double>(seconds) * 1000, 1000));
    char text[48];
    std::snprintf(text, sizeof text, "%d:%02d%c%03d", whole / 60, whole % 60, DecimalPoint(), milliseconds);
    return text;
}

static std::string Money(long long amount, std::string_view currencyId) {
    static const std::map<std::string_view, std::string> icons{{Gval::CURRENCY_SOFT, TextIcons::Coin},
                                                               {Gval::CURRENCY_HARD, TextIcons::Gem},
                                                               {Gval::CURRENCY_TICKET, TextIcons::Ticket}};
    // What the player gets for watching an advertisement is free, so `amount` isn't shown.
    if (currencyId == Gval::CURRENCY_AD) return Localization::Translate(FreeTerm) + TextIcons::Film;
    // A currency that isn't in the table, such as the default "", gives the bare number.
    const auto icon = icons.find(currencyId);
    return Grouped(amount) + (icon == icons.end() ? "" : icon->second);
}

std::string ToMoneyFormat(int amount, std::string_view currencyId) { return Money(amount, currencyId); }

// Rounds to the nearest whole amount, with halves going away from zero: 2.5 shows as 3.
std::string ToMoneyFormat(float amount, std::string_view currencyId) { return Money(std::llround(amount), currencyId); }

std::string ToMoneyFormatOrFree(int amount) {
    return amount == 0 ? Localization::Translate(FreeTerm) : Grouped(amount);
}

std::string ToTrophiesFormat(int amount) { return Grouped(amount) + TextIcons::Trophy; }

std::string ToChestPointsFormat(int amount) { return Grouped(amount) + TextIcons::ChestPoint; }

std::string ToUnitAmountFormat(int amount) { return "x" + Grouped(amount); }

std::string ToPercentFormat(int percentage) {
    return std::to_string(percentage) + Localization::Find("General/Terms/Percent").value_or("%");
}

// Only exactly 1 takes the singular term; 0 and negative amounts take the plain one.
std::string ToCountFormat(int amount, std::string_view term) {
    return Grouped(amount) + " " + Localization::Translate(std::string(term) + (amount == 1 ? "/One" : ""));
}

std::string ToPerkFormat(float value) {
    char text[64];
    // Writes only as many digits as the value needs.
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed).ptr;
    // to_chars writes no terminating zero, so `end` marks where the text stops. A negative value
    // brings its own sign, and 0 gets none.
    std::string number(text, end);
    std::ranges::replace(number, '.', DecimalPoint());
    return (value > 0 ? "+" : "") + number;
}

std::string ToEventTierIcon(int tier) {
    constexpr int BeforeFirst = 21;  // the tiers' icons have the numbers from 22 on in content/sprites/inline.json
    return tier >= 1 && tier <= 5 ? "<sprite=" + std::to_string(BeforeFirst + tier) + ">" : "-";
}

// The tens digit is checked first: 112 has 1 there and stays "th", while 21 has 2 and becomes
// "st". A language's own term replaces the ending for all numbers alike.
static std::string Suffix(int pos) {
    const int lastDigit = pos % 10;
    const bool isTeen = pos / 10 % 10 == 1;  // as in 11th, 12th and 13th
    const char* english = "th";
    if (!isTeen && lastDigit == 1) english = "st";
    if (!isTeen && lastDigit == 2) english = "nd";
    if (!isTeen && lastDigit == 3) english = "rd";
    return Localization::Find("General/Terms/Ordinal").value_or(english);
}

std::string ToPositionFormat(int pos) { return std::to_string(pos) + Suffix(pos); }

std::string ToPositionFormat(int pos, int numberSize, int suffixSize) {
    // A German ordinal is a number with a full stop. Here the number is written in large type, and the full stop alone
    // would look lost beside it. So the German texts have a term for this place, which adds a word to the full stop.
    const std::string suffix = Localization::Find("General/Terms/Large Ordinal").value_or(Suffix(pos));
    return "<size=" + std::to_string(numberSize) + ">" + std::to_string(pos) + "<size=" + std::to_string(suffixSize) +
           ">" + suffix;
}

}  // namespace vexa
