// One HTTP request, its reply, and the exchange between them. Any thread; an exchange waits for the server.
#pragma once

#include <platform/TransferLimit.h>

// Texts by name, in the order of the names' bytes.
class NAFields
{
public:
    void set (const juce::String& name, const juce::String& value)    { values[name] = value; }
    std::optional<juce::String> get (const juce::String& name) const;
    std::optional<juce::String> nameAt (int index) const;
    int size() const      { return int (values.size()); }
    auto begin() const    { return values.begin(); }
    auto end() const      { return values.end(); }

private:
    std::map<juce::String, juce::String> values;
};

class NARequest
{
public:
    enum NARequestMethod { kPost, kGet, kHeader, kFormPost };

    explicit NARequest (const juce::String& address) : url (address) {}

    juce::String GetURL() const                      { return url; }
    void SetRequestMethod (NARequestMethod m)        { method = m; }
    NARequestMethod GetRequestMethod() const         { return method; }

    // In a multipart post "myFiles" is the path of a file to send.
    void SetRequestParameters (const juce::String& name, const juce::String& value)    { parameters.set (name, value); }
    auto GetRequestParameters (const juce::String& name) const                         { return parameters.get (name); }
    int GetRequestParamCount() const                                                   { return parameters.size(); }
    auto GetRequestParamKeyForIndex (int index) const                                  { return parameters.nameAt (index); }

    void SetHeaderFields (const juce::String& name, const juce::String& value)         { headerFields.set (name, value); }
    auto GetHeaderFields (const juce::String& name) const                              { return headerFields.get (name); }
    int GetHeaderFieldCount() const                                                    { return headerFields.size(); }
    auto GetHeaderFieldKeyForIndex (int index) const                                   { return headerFields.nameAt (index); }

private:
    friend class NAConnection;

    juce::String url;
    NAFields headerFields, parameters;
    NARequestMethod method = kGet;
};

class NAResponse
{
public:
    explicit NAResponse (const juce::String& address = {}) : url (address) {}

    juce::String GetURL() const                          { return url; }
    int GetStatusCode() const                            { return statusCode; }    // -1: no answer
    void SetStatusCode (int code)                        { statusCode = code; }
    juce::String GetStatusMessage() const                { return statusMessage; }
    void SetStatusMessage (const juce::String& text)     { statusMessage = text; }

    const std::string& GetResponseData() const           { return data; }
    juce::String GetResponseText() const                 { return juce::String::createStringFromData (data.data(), int (data.size())); }
    void SetResponseData (std::string_view more)         { data += more; }    // appends

    void SetHeaderFields (const juce::String& name, const juce::String& value)    { headerFields.set (name, value); }
    auto GetHeaderFields (const juce::String& name) const                         { return headerFields.get (name); }
    int GetHeaderFieldCount() const                                               { return headerFields.size(); }
    auto GetHeaderFieldKeyForIndex (int index) const                              { return headerFields.nameAt (index); }

private:
    NAFields headerFields;
    std::string data;
    int statusCode = -1;
    juce::String statusMessage, url;
};

struct HeaderParser
{
    static void ParseHeader (const std::string& header, NAResponse&);    // its first block; values keep the blank after the colon
};

class NAConnection
{
public:
    NAConnection (const NARequest& toSend, TransferLimit forTheReply) : request (toSend), limit (forTheReply) {}

    // libcurl's result: 0 also for an error page. Redirects aren't followed. Ends early when the calling juce::Thread or
    // pool job is asked to.
    int ProcessRequest (NAResponse&);

private:
    const NARequest request;
    const TransferLimit limit;
};
