// After Effects runs this to open a template. The first line, which the program puts in front, names the data file: items selected, 1 for
// a new project, and the template's own project.
(function () {
    // It takes percent signs for escapes.
    function fileAt (path) { return new File (path.replace (/%/g, "%25")); }

    var file = fileAt (dataPath);
    if (! file.open ("r")) return;
    file.encoding = "UTF-8";
    var lines = file.read().split ("\n"), project = fileAt (lines[2] || "");
    file.close();

    if (lines[2] != "" && project.exists)
        lines[1] == "1" ? app.open (project) : app.project.importFile (new ImportOptions (project));
})();
