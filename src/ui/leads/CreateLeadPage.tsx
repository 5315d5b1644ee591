import { useNavigate } from "react-router";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { LeadDialog } from "./LeadDialog.tsx";

/** The form at an address of its own. It ends on the list. */
export default function CreateLeadPage() {
  const navigate = useNavigate();
  return (
    <Page title="Leads">
      <LeadDialog onClose={() => navigate("/enquiry/index")} />
    </Page>
  );
}
