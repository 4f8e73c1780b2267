#include <standin/Community.h>

namespace standin
{
    using juce::String;

    static const String servicePath = "/KorvaneWebService/", failure = "<error>failed</error>";

    static String escaped (const String& text)
    {
        return text.replace ("&", "&amp;").replace ("<", "&lt;").replace (">", "&gt;");
    }

    static String tag (const String& name, const String& text)    { return "<" + name + ">" + escaped (text) + "</" + name + ">"; }
    static String idOf (const String& email)                      { return email.upToFirstOccurrenceOf ("@", false, false); }

    static double averageOf (const Community::Preset& preset)
    {
        double sum = 0;

        for (auto& [who, rating] : preset.ratings)
            sum += rating;

        return sum / double (juce::jmax<std::size_t> (1, preset.ratings.size()));
    }

    struct Community::Question
    {
        const Request& request;
        String action;
        std::unique_ptr<juce::XmlElement> document;
        const Account* asker = nullptr;
        Preset* preset = nullptr;    // that it names

        String operator[] (const char* name) const
        {
            return document != nullptr ? document->getChildElementAllSubText (name, {}) : String();
        }
    };

    Community::Community (Server& s) : server (s)
    {
        server.route (servicePath, [this] (auto& request)
        {
            const auto text = answer (request);
            return Answer::text (text, request.field ("actionrequest") == "login" && text.contains (failure) ? 401 : 200);
        });
        server.route ("/presets/", [this] (auto& request) { return file (request); });
        server.route ("/tz_comments/", [this] (auto& request) { return commentsPage (request); });
    }

    void Community::addAccount (const Account& account)
    {
        const std::scoped_lock locked (lock);
        accounts.push_back (account);
    }

    void Community::addPreset (const Preset& preset)
    {
        const std::scoped_lock locked (lock);
        presets.push_back (preset);
    }

    void Community::addPurchase (const String& email, const String& name, const String& address, const String& fileName, juce::int64 size)
    {
        const std::scoped_lock locked (lock);
        purchases.push_back ({ email, name, address, fileName, size });
    }

    std::optional<Community::Preset> Community::findPreset (const String& uniqueId) const
    {
        const std::scoped_lock locked (lock);
        const auto found = std::ranges::find (presets, uniqueId, &Preset::uniqueId);
        return found == presets.end() ? std::nullopt : std::optional (*found);
    }

    String Community::pathOf (const Preset& preset) const
    {
        return "/presets/" + (preset.fileName.isNotEmpty() ? preset.fileName : preset.uniqueId + "." + preset.fileType + ".zip");
    }

    std::vector<Request> Community::requests (const String& action) const
    {
        auto found = server.requests (servicePath);
        std::erase_if (found, [&] (auto& request) { return request.field ("action") + request.field ("actionrequest") != action; });
        return found;
    }

    String Community::answer (const Request& request)
    {
        const std::scoped_lock locked (lock);
        Question question { request, request.field ("action"), juce::parseXML (request.field ("XMLdoc")) };

        if (const auto session = sessions.find (request.field ("sessionid")); session != sessions.end()
             && idOf (accounts[session->second].email) == request.field ("customerid"))
            question.asker = &accounts[session->second];

        for (std::size_t i = 0; i < presets.size(); ++i)
            if ((question["uniqueid"].isNotEmpty() && presets[i].uniqueId == question["uniqueid"])
                 || question["presetid"] == String (i + 1))
                question.preset = &presets[i];

        if (question.action == "SetCounter" && question.preset != nullptr)
        {
            question.preset->downloads += question["type"] == "Download";
            return "success";
        }

        return "<xDoc path=\"" + server.address ("/presets/") + "\" productid=\"" + escaped (question["productid"]) + "\">"
             + (request.field ("actionrequest") == "login" ? signIn (request) : answerAnybody (question)) + "</xDoc>";
    }

    String Community::signIn (const Request& request)
    {
        const auto found = std::ranges::find (accounts, request.field ("email"), &Account::email);

        if (found == accounts.end() || found->password != request.field ("password") || ! request.path.contains ("/Secure/"))
            return failure;

        const auto session = juce::Uuid().toString(), installation = request.field ("korvaneid");
        sessions[session] = std::size_t (found - accounts.begin());
        return tag ("sessionid", session) + tag ("admin", found->isAdmin ? "True" : "False") + tag ("customerid", idOf (found->email))
             + tag ("korvaneid", installation.isNotEmpty() ? installation : juce::Uuid().toString());
    }

    String Community::answerAnybody (const Question& q)
    {
        const bool isListed = q.preset != nullptr && q.preset->isActive;

        if (q.action == "getlist_Filters")
            return R"(<filter name="All" value="1" type="normal"/><filter name="My Uploads" value="2" type="normal"/>)"
                   R"(<exclusive name="" value="0" type="normal"><filter name="3 Stars & Up" value="4"/><filter name="4 Stars & Up" value="8"/></exclusive>)"
                   R"(<filter name="Deleted" value="16" type="admin"/>)";

        if (q.action == "getlist_Presets")                  return list (q);
        if (q.action == "check_File_Availability")          return isListed ? "success" : failure;
        if (q.action == "getlist_children_on_uniqueid")     return isListed ? escaped (q.preset->children) : failure;
        if (q.action == "get_Info_On_Identifier")           return isListed
            ? tag ("n", q.preset->name) + tag ("p", server.address (pathOf (*q.preset))) : failure;

        return q.asker != nullptr ? answerCustomer (q) : failure;
    }

    String Community::answerCustomer (const Question& q)
    {
        const auto& email = q.asker->email;

        if (q.action == "getcustomerinfo")      return tag ("firstname", q.asker->firstName) + tag ("lastname", q.asker->lastName);
        if (q.action == "make_Suggestion")      return "Thank you";
        if (q.action == "setdownloadstatus")    return "success";

        if (q.action == "scanfornew" || q.action == "getdownloadfileinfo")
        {
            String text;

            for (std::size_t i = 0; i < purchases.size(); ++i)
            {
                if (const auto& p = purchases[i]; p.email == email && q.action == "scanfornew")
                    text << "<prod>" << tag ("id", String (i + 1)) << tag ("productname", p.name) << "</prod>";
                else if (p.email == email && q["id"] == String (i + 1))
                    text << tag ("downloadpath", p.address) << tag ("filesize", String (p.size)) << tag ("filename", p.fileName);
            }

            return text;
        }

        if (const auto sent = q.request.fields.find ("myFiles"); q.action == "set_UploadFile2" && sent != q.request.fields.end())
        {
            if (q.preset != nullptr && q.preset->isActive)
                return failure;

            (q.preset != nullptr ? *q.preset : presets.emplace_back())
                = { q["uniqueid"], q["filename"], q["productid"], q["filetype"], sent->second, email, q["children"], q["dependprod"], {},
                    {}, 0, false };
            return "success";
        }

        if (q.preset == nullptr)
            return failure;

        if (q.action == "setRate_PreSet")
        {
            q.preset->ratings.emplace (email, q["rating"].getDoubleValue());    // only his first counts
            return tag ("rating", String (averageOf (*q.preset))) + tag ("rc", String (q.preset->ratings.size()));
        }

        const bool mayChange = q.asker->isAdmin || q.preset->owner == email;

        if (q.action == "setComment_PreSet")                          q.preset->comments.add (q["comment"].replace ("#32;", "&"));
        else if (q.action == "activate_upload" && mayChange)          q.preset->isActive = true;
        else if (q.action == "rename_Preset" && mayChange)            q.preset->name = q["filename"];
        else if (q.action == "delete_Upload" && mayChange)            q.preset->isDeleted = true;
        else if (q.action == "restore_deleted_upload" && mayChange)   q.preset->isDeleted = false;
        else if (q.action == "delete_upload_forever" && mayChange)    q.preset->isActive = false;
        else                                                          return failure;

        return "success";
    }

    String Community::list (const Question& q) const
    {
        const int filter = q["filterby"].getIntValue();
        const auto email = q.asker != nullptr ? q.asker->email : String();
        std::vector<const Preset*> shown;

        for (auto& p : presets)
            if (p.isActive && p.productId == q["productid"] && p.isDeleted == ((filter & deleted) != 0)
                 && (! (filter & mine) || p.owner == email)
                 && averageOf (p) >= (filter & fourStars ? 4 : filter & threeStars ? 3 : 0))
                shown.push_back (&p);

        std::ranges::stable_sort (shown, [order = q["sortby"]] (auto* a, auto* b)
        {
            return order == "rating" ? averageOf (*a) > averageOf (*b)
                 : order == "downloads" ? a->downloads > b->downloads
                 : order == "age" ? a > b : a->owner < b->owner;
        });

        String text;

        for (auto* p : shown)
        {
            auto lacking = juce::StringArray::fromTokens (p->neededProducts, ",", {});

            for (auto& installed : juce::StringArray::fromTokens (q["installedproducts"], ",", {}))
                lacking.removeString (installed);

            const double own = p->owner == email ? 0 : p->ratings.contains (email) ? p->ratings.at (email) : -1;
            text << "<x presetid = \"" << int (p - presets.data() + 1) << "\">" << tag ("u", p->uniqueId) << tag ("n", p->name)
                 << tag ("c", idOf (p->owner))
                 << tag ("h", idOf (p->owner)) << tag ("p", pathOf (*p).fromLastOccurrenceOf ("/", false, false))
                 << tag ("t", p->uniqueId + "_t.png")
                 << tag ("i1", p->uniqueId + "_1.png") << tag ("i2", p->uniqueId + "_2.png") << tag ("r", String (averageOf (*p)))
                 << tag ("mr", String (own))
                 << tag ("rc", String (p->ratings.size())) << tag ("cc", String (p->comments.size())) << tag ("l", String (p->downloads))
                 << tag ("z", String (p->bytes.size())) << tag ("dp", lacking.isEmpty() ? "T" : lacking.joinIntoString (",")) << "</x>\n";
        }

        return text;
    }

    // The real service takes the pictures out of the package.
    static std::string pictureOf (const Community::Preset& preset, int width)
    {
        juce::Image picture (juce::Image::RGB, width, width * 3 / 4, false, juce::SoftwareImageType());
        const auto colour = juce::Colour::fromHSV (juce::Random (preset.name.hashCode()).nextFloat(), 0.55f, 0.7f, 1);
        juce::Graphics g (picture);
        g.setGradientFill (juce::ColourGradient::vertical (colour, colour.darker (1.5f), picture.getBounds()));
        g.fillAll();

        juce::MemoryOutputStream out;
        juce::PNGImageFormat().writeImageToStream (picture, out);
        return { static_cast<const char*> (out.getData()), out.getDataSize() };
    }

    Answer Community::file (const Request& request) const
    {
        const std::scoped_lock locked (lock);

        for (auto& preset : presets)
        {
            if (request.path == pathOf (preset))
                return { preset.bytes };

            if (request.path.matchesWildcard ("/presets/" + preset.uniqueId + "_?.png", false))
                return { pictureOf (preset, request.path.endsWith ("_t.png") ? 160 : 640) };
        }

        return { "Not found", 404 };
    }

    Answer Community::commentsPage (const Request& request) const
    {
        const std::scoped_lock locked (lock);
        const auto number = std::size_t (request.field ("presetid").getIntValue() - 1);
        String page = "<!DOCTYPE html><html><meta charset='utf-8'><body style='background:#222;color:#ddd;font:13px sans-serif'>";

        if (number < presets.size())
            for (auto& comment : presets[number].comments)
                page << tag ("p", comment);

        return Answer::text (page + "</body></html>");
    }
}
