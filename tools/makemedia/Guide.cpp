/*
 * Sets lines of text on one A4 page and returns the bytes of a whole PDF. The page's text is built
 * first because its object states its length, and the objects follow while their offsets are noted
 * for the closing table.
 */
#include <makemedia/Guide.h>

std::string writeGuide (const juce::StringArray& lines)
{
    std::string page = "BT /F1 24 Tf 72 740 Td 20 TL";

    // Backslashes are doubled first; later, those put before the brackets would be doubled too.
    for (int i = 0; i < lines.size(); ++i)
        page += " (" + lines[i].trim().replace ("\\", "\\\\").replace ("(", "\\(").replace (")", "\\)").toStdString() + ") Tj T*"
            + (i == 0 ? " T* /F1 12 Tf" : "");

    page += " ET";
    const std::string objects[] { "<< /Type /Catalog /Pages 2 0 R >>", "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
                                  "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R "
                                  ">> >> >>",
                                  "<< /Length " + std::to_string (page.size()) + " >>\nstream\n" + page + "\nendstream",
                                  "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>" };
    std::string guide = "%PDF-1.4\n", places;
    int number = 0;

    for (const auto& object : objects)
    {
        // The offset is taken before the object is appended. Each entry must be exactly 20 bytes
        // long.
        places += juce::String::formatted ("%010d 00000 n \n", (int) guide.size()).toStdString();
        guide += std::to_string (++number) + " 0 obj\n" + object + "\nendobj\n";
    }

    // Counts the free entry 0 too: five objects give 6.
    const auto size = std::to_string (number + 1), start = std::to_string (guide.size());
    return guide + "xref\n0 " + size + "\n0000000000 65535 f \n" + places + "trailer << /Size " + size + " /Root 1 0 R >>\nstartxref\n"
         + start + "\n%%EOF\n";
}
