/*
 * Draws a form for a plan with a title, a type and either a file or a list of named days, and
 * answers Save with an error message. The values sit in one form state, and the content type picks
 * which half is drawn. Switching it hides the other half without clearing it, so days that were
 * added are there again after switching back.
 */
import { Button, FileInput, Group, Input, List, Radio, SegmentedControl, Stack, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { translate } from "#ui/i18n/index.ts";

/**
 * The dayTitle is the text still being typed, and days are the titles already added. Without the
 * cast, strict TypeScript would infer never[] for days and refuse each string.
 */
const initialValues = { title: "", type: "diet", content: "file", dayTitle: "", days: [] as string[] };

/** This form takes neither a file nor a day's items, so something is always missing. */
function whatIsMissing({ title, content, days: [firstDay] }: typeof initialValues): string {
  // The first gap found is the one reported, so a missing title comes before the content. With a
  // title, dynamic content and the days Monday and Tuesday, the message ends in Monday, because
  // only the first day is looked at. For a file the answer is the same each time, as the file
  // input is disabled.
  if (!title) return translate("Please enter a title");
  if (content === "file") return translate("Please upload a file");
  return firstDay ? `${translate("Please add details for")} ${firstDay}` : translate("Please add dynamic data");
}

/** The outline of a plan, which stores nothing. Plans are written on the training plan screens. */
export default function MemberTrainingPlanForm() {
  const form = useForm({ initialValues });
  const { content, dayTitle, days } = form.values;
  // A title of spaces alone is ignored, as its trimmed text stops the chain. The test trims but
  // the stored title does not, so spaces around a word are kept. One call adds the day and empties
  // the box together, and the other values stay because setValues merges.
  const addDay = () => dayTitle.trim() && form.setValues({ days: [...days, dayTitle], dayTitle: "" });
  return (
    <Page title="Create Training Plan">
      <Stack gap="sm" maw={480}>
        <TextInput label={translate("Title")} {...form.getInputProps("title")} />
        <Radio.Group label={translate("Plan Type")} {...form.getInputProps("type")}>
          <Group>
            <Radio value="diet" label={translate("Diet")} />
            <Radio value="workout" label={translate("Workout")} />
          </Group>
        </Radio.Group>
        <Input.Wrapper label={translate("Content Type")} labelElement="div">
          <SegmentedControl
            fullWidth
            data={[
              { value: "file", label: translate("File") },
              { value: "dynamic", label: translate("Dynamic") },
            ]}
            {...form.getInputProps("content")}
          />
        </Input.Wrapper>
        {content === "file" ? (
          <FileInput
            disabled
            label={translate("Upload File")}
            description={translate("File upload not available in offline mode.")}
          />
        ) : (
          <>
            <Group gap="sm">
              <TextInput
                flex={1}
                aria-label={translate("Day Title")}
                placeholder={translate("Day Title")}
                {...form.getInputProps("dayTitle")}
              />
              <Button variant="default" onClick={addDay}>
                {translate("Add")}
              </Button>
            </Group>
            <List>
              {days.map((day, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: days are only ever added at the end
                <List.Item key={index}>{day}</List.Item>
              ))}
            </List>
          </>
        )}
        <Button mr="auto" onClick={() => notify.error(whatIsMissing(form.values))}>
          {translate("Save")}
        </Button>
      </Stack>
    </Page>
  );
}
